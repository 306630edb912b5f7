#include "app/net/XGAsyncRequestManager.h"

#include "platform/base/Configuration.h"

// Homework and downloads

void XGAsyncRequestManager::getHomeWorkListWithWork_name(const QString &work_name, qint64 page, qint64 size,
                                                         qint64 subjectID, const Completion &done)
{
    get("/homework/manage_homepage/getStudentHomeworkList",
        {{"work_name", work_name}, {"page", page}, {"size", size}, {"id", subjectID}}, done);
}

void XGAsyncRequestManager::getHomeworkDetailWithHomeworkID(const QString &homeworkID, const QString &homework_status,
                                                            const Completion &done)
{
    post("/optimize/optimize/homeworkDetail", {{"homework_id", homeworkID}, {"homework_status", homework_status}},
         done);
}

void XGAsyncRequestManager::homeworkSaveWithHomeworkID(const QString &homeworkID, const QString &subject_id,
                                                       const QString &homework_status, const QString &questions,
                                                       const Completion &done)
{
    post("/optimize/optimize/homeworkSave",
         {{"homework_id", homeworkID},
          {"subject_id", subject_id},
          {"homework_status", homework_status},
          {"questions", questions}},
         done);
}

void XGAsyncRequestManager::paperDownLoadByPaperID(qint64 paperID, qint64 paperType, qint64 wordType, qint64 wordSize,
                                                   const Completion &done)
{
    post("/paper/paper/paperDownload",
         {{"id", paperID}, {"paper_type", paperType}, {"word_type", wordType}, {"word_size", wordSize}}, done);
}

void XGAsyncRequestManager::downloadwithUrl(const QString &url, qint64 paperID, const Completion &done)
{
    const bool isOurs = QUrl(url).host() == QUrl(configuration::text("api")).host();
    sendGETMethod(isOurs ? url : QString(), urlParameters({{"paper_id", paperID}}), done);
}

// Push messages: the device alone says who asks

void XGAsyncRequestManager::getPushListWithdevice_token(const QString &device_token, qint64 page, qint64 size,
                                                        const Completion &done)
{
    sendPostMethod(urlPHPString("/user/myinfo/getJpushList"),
                   {{"page", page}, {"size", size}, {"type", 1}, {"device_token", device_token}}, done);
}

void XGAsyncRequestManager::getPushIsReadWithdevice_token(const QString &device_token, qint64 pushId, qint64 is_read,
                                                          const Completion &done)
{
    sendPostMethod(urlPHPString("/user/myinfo/pushIsRead"),
                   {{"device_token", device_token}, {"id", pushId}, {"is_read", is_read}}, done);
}

// Reference data

void XGAsyncRequestManager::getDataVersionCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/controlInterfaceVersion", {}, done);
}

void XGAsyncRequestManager::getSubjectListCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/subjectList", {}, done);
}

void XGAsyncRequestManager::getQuestionTypeListCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/questionTypeList", {}, done);
}

void XGAsyncRequestManager::getExaminationTypeListCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/examinationTypeList", {}, done);
}

void XGAsyncRequestManager::getOtherDataListCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/otherDataList", {}, done);
}

void XGAsyncRequestManager::getSubjectToTeachVersionCompleteBlock(const Completion &done)
{
    post("/optimize/optimize/getJcListBySubjectId", {}, done);
}

void XGAsyncRequestManager::getTeachTreeWith(const QString &subject, const Completion &done)
{
    post("/optimize/optimize/teachTree", {{"Subject", subject}}, done);
}

void XGAsyncRequestManager::getKnowledgeTreeWith(const QString &subject, const Completion &done)
{
    post("/optimize/optimize/knowledgeTree", {{"Subject", subject}}, done);
}

// Areas and schools

void XGAsyncRequestManager::getSchoolProvinceListCompleteBlock(const Completion &done)
{
    post("/user/area/getSchollCountryList", {}, done);
}

void XGAsyncRequestManager::getSchoolCityListCompleteBlock(const Completion &done)
{
    post("/user/area/getAllCityList", {}, done);
}

void XGAsyncRequestManager::getSchoolCountyListCompleteBlock(const Completion &done)
{
    post("/user/area/getAllAddressList", {}, done);
}

void XGAsyncRequestManager::getSchoolListWithregion_id(qint64 region_id, const Completion &done)
{
    post("/user/area/getSchoolNameList", {{"region_id", region_id}}, done);
}

// Wallet and points

void XGAsyncRequestManager::getmywalletComoleteBlock(const Completion &done)
{
    post("/wallet/mywallet/index", {}, done);
}

void XGAsyncRequestManager::getmywallet_listWithPage(qint64 page, qint64 size, const Completion &done)
{
    post("/wallet/mywallet/get_payment", {{"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::getRechargeMoneyWithType(qint64 type, const QString &price, const Completion &done)
{
    post("/user/orders/recharge", {{"type", type}, {"price", price}}, done);
}

void XGAsyncRequestManager::orderAddUnionpayWithType(qint64 type, qint64 product_id, const Completion &done)
{
    post("/user/orders/add", {{"type", type}, {"product_id", product_id}}, done);
}

void XGAsyncRequestManager::getMyIntegralWithPage(qint64 page, qint64 size, const Completion &done)
{
    post("/user/myintegral/myintegral_show", {{"page", page}, {"size", size}}, done);
}
