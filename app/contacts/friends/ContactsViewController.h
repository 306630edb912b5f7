#pragma once

#include "app/common/search/CPSearchDisplayController.h"
#include "app/contacts/people/IndexedSections.h"
#include "app/session/MyBuddy.h"
#include "platform/ui/screens/ViewController.h"

class SearchedList;

/// The contacts page of the message tab: the ways to requests, notices, groups and chat rooms, and below them the
/// student's friends under their initials.
class ContactsViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    void reloadDataSource();
    void setUpList();
    void setUpSearch();
    void observe();
    MyBuddy friendAt(ListIndex index) const { return dataSource.at({index.section - 1, index.row}); }
    QList<ListView::RowAction> actionsFor(const MyBuddy &buddy);
    void sortDataArray();

    void push(ViewController *screen);
    void openChat(const MyBuddy &buddy);
    void deleteFriend(const MyBuddy &buddy);
    void askNoteName(const MyBuddy &buddy);
    void setNoteName(const MyBuddy &buddy, const QString &name);
    void offerBlock(const MyBuddy &buddy);

    /// The friends who are shown, and these by their initials.
    QList<MyBuddy> contactsSource;
    IndexedSections<MyBuddy> dataSource;
    SearchedList *list = nullptr;
    CPSearchDisplayController<MyBuddy> *searchController = nullptr;
};
