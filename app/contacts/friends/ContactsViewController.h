#pragma once

#include "app/common/search/CPSearchDisplayController.h"
#include "app/contacts/people/IndexedSections.h"
#include "app/session/MyBuddy.h"
#include "platform/ui/screens/ViewController.h"

class Reply;
class SearchedList;

/// The contacts page of the message tab: the ways to requests, notices, groups and chat rooms, and below them the
/// student's friends under their initials. The friends are the service's; the messaging engine tells when to ask again.
class ContactsViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

    void reloadDataSource();
    /// Shows the service's answer to that.
    void showFriends(const Reply &reply);

private:
    void setUpList();
    void setUpSearch();
    void observe();
    MyBuddy friendAt(ListIndex index) const { return dataSource.at({index.section - 1, index.row}); }
    QList<ListView::RowAction> actionsFor(const MyBuddy &buddy);
    void sortDataArray();
    void drop(const QString &user_code);

    void push(ViewController *screen);
    void openChat(const MyBuddy &buddy, const QString &title);
    void deleteFriend(const MyBuddy &buddy);
    void askNoteName(const MyBuddy &buddy);
    void setNoteName(const MyBuddy &buddy, const QString &name);
    void offerBlock(const MyBuddy &buddy);

    /// Everybody in the service's list; those of them who are shown; and these by their initials.
    QList<MyBuddy> buddyList;
    QList<MyBuddy> contactsSource;
    IndexedSections<MyBuddy> dataSource;
    /// Only the answer to the latest load counts.
    int loads = 0;
    /// Why nobody is listed, if so. Only the service's answer tells.
    QString emptyNote;

    SearchedList *list = nullptr;
    CPSearchDisplayController<MyBuddy> *searchController = nullptr;
};
