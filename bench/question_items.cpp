// 10,000 questions made of the service's answer, against the bare JSON parser (aim: at most 3 times as long, so a
// speed of 0.33).

#include "bench/compare.h"

#include "app/homework/question/XGQuestionModel.h"
#include "service/world/QuestionBank.h"

#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QTemporaryDir>

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    const service::Store store(folder.path());
    const service::QuestionBank bank(store);
    const QStringList ids = bank.idsOf("初中数学") + bank.idsOf("初中语文") + bank.idsOf("高中英语");
    QJsonArray items;
    while (items.size() < 10'000)
        items.append(bank.item(ids[items.size() % ids.size()]));
    const QByteArray json = QJsonDocument(items).toJson(QJsonDocument::Compact);

    const auto read = [&json] {
        std::vector<XGQuestionModel> questions;
        for (const QJsonValue item : QJsonDocument::fromJson(json).array())
            questions.push_back(XGQuestionModel::initWithItem(item.toObject()));
    };
    compare("10,000 question items", read, [&json] { (void)QJsonDocument::fromJson(json); });
}
