#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QVariant>

class ListView;

/// The service's notices to the student, fetched when the screen opens.
class systemMessageController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void loadUrlData();

    QVariantList dataSource;
    ListView *list = nullptr;
};
