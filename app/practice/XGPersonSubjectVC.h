#pragma once

#include "platform/ui/screens/ViewController.h"

class MenuList;
class Reply;

/// The subjects in which the student has wrong or collected questions, each with their number.
class XGPersonSubjectVC : public ViewController
{
    Q_OBJECT

public:
    enum class Type { WrongQuestions = 1, Collection };

    explicit XGPersonSubjectVC(Type typeID) : typeID(typeID) {}

    void viewDidLoad() override;

private:
    void load();
    void showSubjects(const Reply &reply);

    const Type typeID;
    MenuList *list = nullptr;
};
