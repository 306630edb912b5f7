#pragma once

#include <QVariant>
#include <QWidget>

class Label;
class PictureView;
struct XGFileModel;
struct XGQuestionModel;

/// The row that the lists of questions, papers, subjects and downloads share. The first item that it shows gives it
/// its layout; heights and taps are the list's.
class QueryCell : public QWidget
{
    Q_OBJECT

public:
    /// The lists whose items are records of the service.
    enum Identifier { cell_paperlist, cell_subjectlist, cell_knowledgelist, cell_hearingpaperlist };

    explicit QueryCell(QWidget *parent) : QWidget(parent) {}

    void setupBaseCellWithItem(const XGQuestionModel &question);
    void setupBaseCellWithItem(const XGFileModel &file);
    void setupBaseCellWithItem(const QVariantMap &item, Identifier identifier);

    /// The digits that a text ends in.
    static QString isNumber(const QString &text);

    struct Layout;

private:
    void createCell(const Layout &layout);
    void fill(const Layout &layout, const QStringList &texts, const QString &picture = {});

    PictureView *icon = nullptr;
    QList<Label *> labels;
};
