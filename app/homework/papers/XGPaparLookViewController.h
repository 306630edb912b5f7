#pragma once

#include "platform/ui/screens/ViewController.h"

/// A downloaded Word document: shown here when LibreOffice is installed, else in the system's own program, and sent by
/// mail.
class XGPaparLookViewController : public ViewController
{
    Q_OBJECT

public:
    /// The document's path, and the name, without extension, under which it is mailed.
    XGPaparLookViewController(const QString &url, const QString &fileName) : url(url), fileName(fileName) {}

    void viewDidLoad() override;

private:
    void convert();
    void showPages();
    void openInSystem();
    void tell(const QString &message, bool mayOpen);
    void sendMethod();

    QString url;
    QString fileName;
    QPointer<QWidget> notice;
};
