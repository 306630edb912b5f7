#pragma once

#include "app/account/profile/SchoolPath.h"
#include "app/net/Reply.h"
#include "platform/ui/screens/ViewController.h"

class Label;
class ListView;
class XGAsyncRequestManager;

/// One step of the school picker: the choice so far, and a list of what can be chosen next.
class SchoolPickerStep : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewRemoved() override;

protected:
    static constexpr int pathHeight = 33;

    /// The steps in their order; each keeps the name of its choice in the settings.
    enum class Level { Province, City, County, School };
    struct Entry {
        QString name;
        qint64 id = 0;
    };
    /// A list of areas that is fetched once and then read from a file in Documents.
    struct AreaList {
        const char *file;
        const char *flag; // the setting that says that the file may be trusted
        void (XGAsyncRequestManager::*fetch)(const Completion &);
    };

    SchoolPickerStep(Level level, const SchoolPath &path);

    virtual void loadDataList() = 0;
    virtual void choose(const Entry &entry) = 0;

    /// Shows the areas within a parent; all of them, for a list that has no parents.
    void loadAreas(const AreaList &areas, qint64 region_id = 0);
    /// For a request of the step's list. The student is told when it fails, and may try again.
    Completion loading(std::function<void(const QVariant &results)> loaded);
    static QList<Entry> entriesOf(const QVariant &rows, const char *name, const char *id);
    void showEntries(const QList<Entry> &entries, const QString &emptyNote);

    SchoolPath path;
    ListView *tableView = nullptr;

private:
    void showPath();

    const Level level;
    Label *choosedLabel = nullptr;
    QList<Entry> dataSource;
};
