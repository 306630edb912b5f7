#pragma once

#include "platform/ui/screens/ViewController.h"

class Button;
class Reply;

/// A question on its way to a teacher: its photo and its subject. Asking uploads the photo and opens the matching
/// screen, for which the tutoring channel is open as long as this screen lives.
class InstantResponse : public ViewController
{
    Q_OBJECT

public:
    explicit InstantResponse(const QImage &photo);

    void viewDidLoad() override;
    void viewRemoved() override;

private:
    void chooseSubject();
    void upload();
    void uploaded(const Reply &reply);
    void findTeacher();

    QImage photo;
    QString grade, subject; // "初中", "数学"
    QString picUrl;
    Button *subjectButton = nullptr, *askButton = nullptr;
};
