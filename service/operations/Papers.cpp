#include "service/world/Operation.h"

#include <QFileInfo>

namespace service {
namespace {

// A paper without questions of its own holds those of its subject.
QStringList questionsOf(Call &call, const QJsonObject &paper)
{
    return paper.contains("questions") ? paper["questions"].toVariant().toStringList()
                                       : call.world.questions.idsOf(paper["subject"].toString());
}

// The papers of a kind whose entries have the values asked for: pairs of entry and field. A field that was not sent
// or is empty leaves the choice open.
std::function<Result(Call &)> list(const QString &kind, const QList<std::pair<QString, QString>> &filters)
{
    return [=](Call &call) -> Result {
        QJsonArray papers;
        for (const auto &value : call.world.store.content("papers").toArray()) {
            const QJsonObject paper = value.toObject();
            const bool fits = std::all_of(filters.begin(), filters.end(), [&](const auto &filter) {
                const QString asked = call[filter.second];
                // Senior mathematics is asked for as that of the science branch.
                return asked.isEmpty() || asked == "0" || asked.startsWith(paper[filter.first].toString());
            });
            if (fits && (kind.isEmpty() || paper["kind"] == kind))
                papers.append(paper);
        }
        return call.page(papers);
    };
}

Result openPaper(Call &call)
{
    const QJsonObject paper = call.world.store.item("papers", call["id"]);
    if (paper.isEmpty())
        return {Refused, "该试卷不存在"};
    QJsonObject details = paper;
    details["paper_stract"] = call.world.questions.items(questionsOf(call, paper), call.student);
    return details;
}

// "str" holds question ids joined with commas, or the id of a paper.
Result listQuestions(Call &call)
{
    const QJsonObject paper = call.world.store.item("papers", call["str"]);
    return call.world.questions.items(paper.isEmpty() ? call["str"].split(',') : questionsOf(call, paper),
                                      call.student);
}

Result listBooks(Call &call)
{
    QJsonArray books;
    for (const auto &value : call.world.store.content("books").toArray()) {
        QJsonObject book = value.toObject();
        const QFileInfo file(":/service/books/" + book["source_path"].toString().section('/', -1));
        book["file_size"] = QString::number(file.size() / 1024) + "KB";
        books.append(book);
    }
    return books;
}

// Some clients read the address beside the "results", others inside.
Result download(const QString &paper)
{
    const QString address = "{service}/documents/" + paper + ".docx";
    Result result(QJsonObject{{"downurl", address}});
    result.envelope["downurl"] = address;
    return result;
}

Result downloadPaper(Call &call)
{
    return call.world.store.item("papers", call["id"]).isEmpty() ? Result(Refused, "该试卷不存在")
                                                                 : download(call["id"]);
}

Result downloadHomework(Call &call)
{
    return call.world.store.item("homework", call["paper_id"]).isEmpty() ? Result(Refused, "该试卷不存在")
                                                                         : download(call["paper_id"]);
}

}

const Operations paperOperations{
    {"/question/question/getPapersList",
     list("", {{"subject", "subject"}, {"paper_area", "area"}, {"paper_year", "year"}, {"source", "source"}}),
     Operation::Anybody},
    {"/paper/paper/teacherPapersList", list("teacher", {{"subject", "subjectName"}}), Operation::Anybody},
    {"/paper/paper/paperListBySection", list("simulation", {{"subject", "subject_name"}}), Operation::Anybody},
    {"/question/question/getListenPaper", list("listening", {{"subject", "subjectName"}}), Operation::Anybody},
    {"/paper/paper/getPapersDetailNew", openPaper, Operation::Anybody},
    {"/question/question/getPadQuestionLists", listQuestions, Operation::Anybody},
    {"/question/question/getQuestionLists", listQuestions, Operation::Anybody},
    {"/paper/paper/famousbookList", listBooks, Operation::Anybody},
    {"/paper/paper/paperDownload", downloadPaper},
    {"/examples/Core/paper/student.php", downloadHomework},
    {"/examples/Core/paper/teacher.php", downloadHomework},
};
}
