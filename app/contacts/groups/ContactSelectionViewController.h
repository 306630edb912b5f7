#pragma once

#include "app/common/search/CPSearchDisplayController.h"
#include "app/contacts/people/IndexedSections.h"
#include "platform/ui/screens/ViewController.h"

class Button;
class CPRemarkImageView;
class ScrollView;
class SearchedList;

/// Lets the student tick some of their messaging contacts, whose heads line up along the bottom.
class ContactSelectionViewController : public ViewController
{
    Q_OBJECT

public:
    /// Those named show as chosen, cannot be changed, and are not handed back.
    explicit ContactSelectionViewController(const QStringList &blockSelectedUsernames = {});

    void viewDidLoad() override;

signals:
    /// User names, in the order in which they were chosen. The screen leaves after it.
    void didFinishSelectedSources(const QStringList &usernames);

private:
    class Cell;

    void loadDataSource();
    void sortDataSource();
    void setUpLists();
    void setUpFooter();
    void fill(const QString &username, Cell &cell) const;
    void toggle(const QString &username);
    void reloadFooterView();
    void doneAction();

    const QSet<QString> blockSelectedUsernames;
    QStringList contactsSource;
    IndexedSections<QString> dataSource;
    QStringList selectedContacts;

    SearchedList *list = nullptr;
    /// A user name, and the texts that it is found by.
    CPSearchDisplayController<std::pair<QString, QString>> *searchController = nullptr;
    ScrollView *footerScrollView = nullptr;
    QList<CPRemarkImageView *> heads;
    Button *doneButton = nullptr;
};
