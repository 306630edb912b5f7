#include "tests/app/net/NetTest.h"

#include "platform/base/UserDefaults.h"

using namespace testing;

namespace {

using Fields = QMap<QString, QString>;

struct Operation {
    void (*call)(const Completion &done);
    const char *request;
    const char *fields; // the operation's own
    bool isCommon = true;
};

#define ASK(operation) [](const Completion &done) { api().operation; }

constexpr bool alone = false;

const Operation operations[] = {
    {ASK(loginWithPhoneOrAccount("1", "", done)), "POST /login/do_login", "mobile=1 pass= appstr=tovaniapp"},
    {ASK(reLoginWithToken("1", "2", done)), "POST /login/re_login", "token=1 mcode=2"},
    {ASK(userExitsWithToken("1", done)), "POST /user/exits/exits_user", "token=1"},
    {ASK(registerWithMobile("1", done)), "POST /user/verify/sent_verify", "mobile=1"},
    {ASK(registerWithMobile("1", "2", "3", "4", "5", done)), "POST /user/register/do_register",
     "mobile=1 verify=2 pass=3 pass2=4 verify_token=5 appstr=tovaniapp"},
    {ASK(verifyforgetWithMobile("1", done)), "POST /user/verify/sent_verifyforget", "mobile=1"},
    {ASK(forgetPassWithToken("1", "2", "3", "4", "5", done)), "POST /login/forget_pass",
     "verify_token=1 mobile=2 pass=3 pass2=4 verify=5"},
    {ASK(t_teacherForgetPassWordSendVerifyEmailCodeWithEmail("1", done)),
     "POST /setting/bindingemail/SendVerifyEmailCode", "email=1"},
    {ASK(forgetPassEmailWithmobile("1", "2", "3", "4", done)), "POST /login/forget_pass_email",
     "mobile=1 pass=2 pass2=3 verify=4"},
    {ASK(t_teacherCheckPassWordWithPwd("1", done)), "POST /setting/changemobile/check_pass", "pass=1"},
    {ASK(editPasswordWithPass("1", "2", done)), "POST /user/myinfo/edit", "pass=1 pass2=2"},
    {ASK(getuserrMobileCompleteBlock(done)), "GET /user/myinfo/getUserMobile", ""},
    {ASK(t_teacherChangePassWordWithChange_mobile("1", "2", "3", done)), "POST /setting/changemobile/change_mobile",
     "change_mobile=1 verify=2 verify_token=3"},
    {ASK(t_teacherSendChangeEmailVerifyEmailCodeWithEmail("1", done)),
     "POST /setting/bindingemail/SendVerifyEmailCodeV1", "email=1"},
    {ASK(t_teacherVerifyEmailCodeWithEmail("1", "2", done)), "POST /setting/bindingemail/verifyEmailCode",
     "email=1 verify=2"},
    {ASK(t_teacherChangeWithChange_email("1", "2", done)), "POST /setting/changemobile/change_email",
     "change_email=1 verify=2"},
    {ASK(settingpwdWithmobile("1", "2", "3", done)), "POST /wallet/mywallet/no1_pay_pass",
     "mobile=1 pay_pass=2 pay_pass2=3"},
    {ASK(istruepwdWithPay_pass("1", done)), "POST /wallet/mywallet/pay_pass_istrue", "pay_pass=1"},
    {ASK(fixpwdWithmobile("1", "2", "3", "4", "5", done)), "POST /wallet/mywallet/forget_pay_pass",
     "mobile=1 pay_pass=2 pay_pass2=3 verify=4 verify_token=5"},

    {ASK(myInfoDetailCompleteBlock(done)), "POST /student/studentinfo/info_list", ""},
    {ASK(askWhetherSignedIn(done)), "POST /student/studentinfo/info_list", ""},
    {ASK(myInfoEditpic("1", "2", "3", "4", 5, 6, 7, 8, 9, done)), "POST /student/studentinfo/student_insert",
     "pic=1 full_name=2 address=3 school_t=4 sex=5 province=6 city=7 county=8 unit_id=9"},
    {ASK(editunit_tWithSchool_t("1", 2, 3, 4, 5, done)), "POST /student/studentinfo/student_insert",
     "school_t=1 province=2 city=3 county=4 unit_id=5"},
    {ASK(addMymessagesSebdWithContent("1", done)), "POST /setting/message/messageSend", "content=1"},
    {ASK(getMySignCompleteBlock(done)), "POST /user/sign/insert_sign", ""},

    {ASK(getStu_FriendAndClassCompleteBlock(done)), "POST /student/personal/myfriends", ""},
    {ASK(stu_searchFriendsWithmark("1", done)), "POST /user/search/search_in", "mark=1"},
    {ASK(stu_AddFriendsWithName("1", "2", done)), "POST /student/personal/addfriends", "name=1 request_msg=2"},
    {ASK(stu_WillFrinedsCompleteBlock(done)), "POST /student/personal/willfriends", ""},
    {ASK(StuPersonAspectorRefusewithfrom_uid(1, "2", 3, done)), "POST /student/personal/acceptFriendsAct",
     "from_uid=1 from_ucode=2 respond=3"},
    {ASK(delStuFriendReqWithID("1", done)), "POST /user/myinfo/delFriendRequest", "id=1"},
    {ASK(stu_fixFriendsWithfriend_id("1", "2", done)), "POST /student/personal/update_name", "friend_id=1 note_name=2"},
    {ASK(stu_DeleteFriendsWithfriend_id("1", done)), "POST /student/personal/delfriends", "friend_id=1"},
    {ASK(offlinefriendwithuser_code("1", done)), "POST /student/personal/friendinfo", "f_user_code=1"},
    {ASK(getUserMobileByCodeCompleteBlock(done)), "POST /user/register/getUserMobileByCode", ""},

    {ASK(getSystemNotificationListCompleteBlock(done)), "POST /user/register/teacherSysMsg", ""},
    {ASK(getHelpinfoDetailWithID(1, done)), "POST /user/helpinfo/get_detail", "id=1"},
    {ASK(myVersionCompleteBlock(done)), "POST /version_permissions", ""},
    {ASK(getOTOVersionCompleteBlock(done)), "POST /version_permissions/getVersion", ""},
    {ASK(rollPicWithCompleteBlock(done)), "POST /optimize/optimize/fragList", ""},
    {ASK(debrisfragWithCompleteBlock(done)), "POST /debris/frag/lists", ""},

    {ASK(s_GetAllSubjectsWithgrade_id(1, 2, done)), "POST /setting/ask_set/grade_subject_sets",
     "grade_id=1 subject_id=2"},
    {ASK(s_AddAskContentWithcontent("1", "2", "3", "4", "5", done)), "POST /user/ask/add",
     "content=1 pic=2 grade_id=3 subject_id=4 integration=5"},
    {ASK(s_AddAskContentWithcontent("1", "2", "3", "4", done)), "POST /user/ask/add",
     "content=1 grade_id=2 subject_id=3 integration=4"},
    {ASK(getProblemListWithPage(1, 2, done)), "POST /user/ask/get_list_s", "page=1 size=2"},
    {ASK(getProblemDetailWithID(1, 2, 3, done)), "POST /user/ask/get_detail", "id=1 page=2 size=3"},
    {ASK(problemDelWithID(1, done)), "POST /user/ask/remove", "id=1"},
    {ASK(adoptAnwserWithask_id("1", "2", "3", "4", done)), "POST /user/answer/adopt",
     "ask_id=1 answer_id=2 teacher_id=3 integration=4"},

    {ASK(sendImageToTeacherWithSubject("1", "2", "3", "4", done)), "POST /tutoringrpk/tutoring/imgtoteacher",
     "subject_id=1 grade_id=2 url=3 type=4"},
    {ASK(sendImageToTeacherWithSubject("1", "2", "3", "photo", done)), "POST /tutoringrpk/tutoring/imgtoteacher",
     "subject_id=1 grade_id=2 url=3 type=0"},
    {ASK(stopFindTeacherWithQuestionID("1", done)), "POST /tutoringrpk/tutoring/stopFindTeacher", "question_id=1"},
    {ASK(showBillingInfoWithroom_id("1", done)), "POST /tutoring/billing/tutorBriskoBilling", "room_id=1"},

    {ASK(getLivePlayListWithState("1", "2", 3, 4, done)), "POST /weike/weike/getDirectRoomList",
     "type=1 area_id=2 page=3 size=4"},
    {ASK(getLivePlayListWithStateAndSubject("1", "2", 3, 4, done)), "POST /weike/weike/getDirectRoomList",
     "type=1 subject_id=2 page=3 size=4"},
    {ASK(userInRoomWithID("1", "2", done)), "POST /weike/weike/comInDirectRoom", "id=1 view_uid=2"},
    {ASK(userOutRoomWithID("1", "2", done)), "POST /weike/weike/comOutDirectRoom", "id=1 view_uid=2"},
    {ASK(getWeikeAllAreaListWithCompleteBlock(done)), "POST /weike/weike/getAreaList", ""},
    {ASK(getWeikeAllSubjectListWithCompleteBlock(done)), "POST /weike/weike/getAreaList", ""},
    {ASK(shareWithSharePaperId("1", done)), "GET /paper/paper/getWkUrlv2", "id=1"},

    {ASK(getPaperScreenSubjectCompleteBlock(done)), "GET /question/question/getSubjectList", "", alone},
    {ASK(getAllSubjectListWithCompleteBlock(done)), "POST /question/question/getSubjectList", ""},
    {ASK(getCategoryByID("1", done)), "GET /question/question/getKnowledgeTreeList",
     "displayName=1 is_mobile=1 callback="},
    {ASK(getCategoryByChaptersWith(1, done)), "GET /question/question/getTeachTreeNew", "id=1"},
    {ASK(questionIsExitWithQuesID(1, done)), "GET /question/question/IsSaveQuestion", "QuesId=1"},
    {ASK(getRandomQuetionsWithKey("1", "2", "3", "4", 5, done)), "POST /question/question/getRandQuesListByKey",
     "name=1 subject_name=2 type=3 difficulty=4 limit=5"},
    {ASK(getRandomQuetionsWithTeach("1", "2", "3", "4", 5, done)), "POST /question/question/getRandQuesListByTeach",
     "name=1 subject_name=2 type=3 difficulty=4 limit=5"},
    {ASK(getRandomQuetionsWithTreeID(1, "2", "3", "4", "5", "6", done)), "POST /question/question/getPadQuestionList",
     "id=1 name=2 subject_name=3 class=4 order_type=5 is_zhen=6"},

    {ASK(submitPracticeWithCategory("1", 2, "3", done)), "POST /question/question/doPadQuestion",
     "category=1 subject_id=2 questions=3"},
    {ASK(addPracticeHistoryWithCategory("1", 2, 3, "4", "5", "6", done)), "POST /question/question/addPracticeHistory",
     "category=1 subject_id=2 is_over=3 endTime=4 startTime=5 questions=6"},
    {ASK(updatePracticeHistoryWithHistoryID(1, "2", 3, 4, "5", "6", "7", done)),
     "POST /question/question/updatePracticeHistory",
     "id=1 category=2 subject_id=3 is_over=4 endTime=5 startTime=6 questions=7"},
    {ASK(historyListWithPage(1, 2, 3, done)), "POST /question/question/getPracticeHistoryList",
     "Page=1 Size=2 subject_id=3"},
    {ASK(historyDetailHistoryID(1, done)), "GET /optimize/optimize/getHistoryDetail", "id=1"},

    {ASK(getPaperListWithPage(1, 2, {{"subject", "高中数学"}, {"area", "3"}, {"year", 2016}, {"paper_kind", "4"}},
                              done)),
     "GET /question/question/getPapersList", "subject=高中数学理 area=3 year=2016 source=4 page=1 size=2", alone},
    {ASK(getPaperListWithPage(1, 2, {{"subject", ""}, {"other", "3"}}, done)), "GET /question/question/getPapersList",
     "page=1 size=2", alone},
    {ASK(getTeacherPaperWithNode_str("1", "2", "3", "4", 5, 6, done)), "GET /paper/paper/teacherPapersList",
     "node_str=1 section=2 grade_id=3 subjectName=4 page=5 size=6", alone},
    {ASK(getPaperListBySection("1", "高中数学", done)), "GET /paper/paper/paperListBySection",
     "section=1 subject_name=高中数学理", alone},
    {ASK(getPaperListBySection("1", "初中数学", done)), "GET /paper/paper/paperListBySection",
     "section=1 subject_name=初中数学", alone},
    {ASK(getPaperListenListWithSubjectName("1", 2, 3, done)), "GET /question/question/getListenPaper",
     "subjectName=1 page=2 size=3", alone},
    {ASK(getTeacherPaperDetailByPaperID("1", done)), "POST /paper/paper/getPapersDetailNew", "id=1"},
    {ASK(getiPadPaperQuestionsWithKey("1", "2", done)), "GET /question/question/getPadQuestionLists", "str=2"},
    {ASK(getPaperQuestionsWithKey("1", "2", done)), "GET /question/question/getQuestionLists", "str=2"},
    {ASK(getFamousReadListCompleteBlock(done)), "POST /paper/paper/famousbookList", ""},

    {ASK(addPadCollectionWithSujectID(1, "2", "3", "4", "5", done)), "POST /question/question/padCollectionQuestion",
     "subject_id=1 quesID=2 origKeyID=3 origKeyCascadeID=4 type=5"},
    {ASK(cancelPadCollectionWithQuesID("1", done)), "POST /question/question/padCancelCollectionQuestion", "quesID=1"},
    {ASK(cancelPadErrorRecognitionWithQuesID("1", done)), "POST /question/question/padCancelErQuestion", "quesID=1"},
    {ASK(getCollectionQuesCountGroupSubjectCompleteBlock(done)),
     "GET /question/question/getPadCollectionQuestionBySubject", ""},
    {ASK(getErrorQuesCountGroupSubjectCompleteBlock(done)), "GET /question/question/getPadErQuestionBySubject", ""},
    {ASK(getCollectionQuestionTreeWithSubjectID("1", done)), "POST /question/question/doPadCollectionQuestionTree",
     "subject_id=1"},
    {ASK(getErrorQuestionTreeWithSubjectID("1", done)), "POST /question/question/doPadErrorQuestionTree",
     "subject_id=1"},
    {ASK(getCollectionQuesByKeyID("1", 2, 3, done)), "GET /question/question/getPadCollectionNew",
     "origKeyID=1 page=2 size=3"},
    {ASK(getWrongQuesByKeyID("1", 2, 3, done)), "GET /question/question/getPadErQuestionNew",
     "origKeyID=1 page=2 size=3"},
    {ASK(addCollectionWithQuesID(1, 2, done)), "POST /question/question/QuestionCollection", "QuesId=1 SubjectId=2"},
    {ASK(cancelCollectionWithQuesID(1, done)), "POST /question/question/CancelCollection", "QuesId=1"},
    {ASK(collectionListWithPage(1, 2, 3, done)), "GET /question/question/getCollectionQuestionList",
     "page=1 size=2 subject_id=3"},
    {ASK(addErrorQuestionWithQuesID("1", 2, done)), "POST /question/question/ErrorQuestionCollection",
     "QuesId=1 SubjectId=2"},
    {ASK(cancelErrorQuestionWithQuesID(1, done)), "POST /question/question/CancelErrorCollection", "QuesId=1"},
    {ASK(errorQuestionListWithPage(1, 2, 3, done)), "GET /question/question/getErrorQuestionList",
     "page=1 size=2 subject_id=3"},

    {ASK(getHomeWorkListWithWork_name("a+b&c=d", 1, 2, 3, done)),
     "GET /homework/manage_homepage/getStudentHomeworkList", "work_name=a+b&c=d page=1 size=2 id=3"},
    {ASK(getHomeworkDetailWithHomeworkID("1", "2", done)), "POST /optimize/optimize/homeworkDetail",
     "homework_id=1 homework_status=2"},
    {ASK(homeworkSaveWithHomeworkID("1", "2", "3", "4", done)), "POST /optimize/optimize/homeworkSave",
     "homework_id=1 subject_id=2 homework_status=3 questions=4"},
    {ASK(paperDownLoadByPaperID(1, 2, 3, 4, done)), "POST /paper/paper/paperDownload",
     "id=1 paper_type=2 word_type=3 word_size=4"},
    {ASK(downloadwithUrl(configuration::text("api") + "/v1/version_permissions?a=1", 2, done)),
     "GET /version_permissions", "a=1 paper_id=2"},

    {ASK(getPushListWithdevice_token("1", 2, 3, done)), "POST /user/myinfo/getJpushList",
     "device_token=1 page=2 size=3 type=1", alone},
    {ASK(getPushIsReadWithdevice_token("1", 2, 3, done)), "POST /user/myinfo/pushIsRead",
     "device_token=1 id=2 is_read=3", alone},

    {ASK(getDataVersionCompleteBlock(done)), "POST /optimize/optimize/controlInterfaceVersion", ""},
    {ASK(getSubjectListCompleteBlock(done)), "POST /optimize/optimize/subjectList", ""},
    {ASK(getQuestionTypeListCompleteBlock(done)), "POST /optimize/optimize/questionTypeList", ""},
    {ASK(getExaminationTypeListCompleteBlock(done)), "POST /optimize/optimize/examinationTypeList", ""},
    {ASK(getOtherDataListCompleteBlock(done)), "POST /optimize/optimize/otherDataList", ""},
    {ASK(getSubjectToTeachVersionCompleteBlock(done)), "POST /optimize/optimize/getJcListBySubjectId", ""},
    {ASK(getTeachTreeWith("初中语文", done)), "POST /optimize/optimize/teachTree", "Subject=初中语文"},
    {ASK(getKnowledgeTreeWith("1", done)), "POST /optimize/optimize/knowledgeTree", "Subject=1"},

    {ASK(getSchoolProvinceListCompleteBlock(done)), "POST /user/area/getSchollCountryList", ""},
    {ASK(getSchoolCityListCompleteBlock(done)), "POST /user/area/getAllCityList", ""},
    {ASK(getSchoolCountyListCompleteBlock(done)), "POST /user/area/getAllAddressList", ""},
    {ASK(getSchoolListWithregion_id(1, done)), "POST /user/area/getSchoolNameList", "region_id=1"},

    {ASK(getmywalletComoleteBlock(done)), "POST /wallet/mywallet/index", ""},
    {ASK(getmywallet_listWithPage(1, 2, done)), "POST /wallet/mywallet/get_payment", "page=1 size=2"},
    {ASK(getRechargeMoneyWithType(1, "2", done)), "POST /user/orders/recharge", "type=1 price=2"},
    {ASK(orderAddUnionpayWithType(1, 2, done)), "POST /user/orders/add", "type=1 product_id=2"},
    {ASK(getMyIntegralWithPage(1, 2, done)), "POST /user/myintegral/myintegral_show", "page=1 size=2"},
};

Fields fieldsOf(const Operation &operation)
{
    Fields fields;
    if (operation.isCommon)
        for (const auto common = XGAsyncRequestManager::urlParameters(); const QString &name : common.keys())
            fields.insert(name, common[name].toString());
    for (const QString &field : QString(operation.fields).split(' ', Qt::SkipEmptyParts))
        fields.insert(field.section('=', 0, 0), field.section('=', 1));
    return fields;
}

}

class OperationsTest : public NetTest
{
};

TEST_F(OperationsTest, SendExactlyWhatTheServiceExpects)
{
    UserDefaults::standard().set("token", service.signIn("13800000001"));
    for (const Operation &operation : operations) {
        SCOPED_TRACE(operation.request);
        service.forgetRequests();
        EXPECT_TRUE(ask(operation.call).isSuccess());
        const service::Request request = service.requests().first(); // a refusal may be looked into
        EXPECT_EQ(request.method + " " + request.path, QString(operation.request).replace(" ", " /v1"));
        EXPECT_EQ(request.fields, fieldsOf(operation));
        EXPECT_EQ(request.order, request.fields.keys());
    }
}

TEST_F(OperationsTest, SaySoWhenNobodyIsSignedIn)
{
    UserDefaults::standard().remove("token");
    const QVariantMap common = XGAsyncRequestManager::urlParameters({{"edition", 2}});
    EXPECT_EQ(common["token"], "null");
    EXPECT_EQ(common["sys"], "2");
    EXPECT_EQ(common["edition"], 2);
    EXPECT_THAT(common["mcode"].toString().toStdString(), MatchesRegex("[0-9A-F]{12}"));
    EXPECT_EQ(common.keys(), (QStringList{"cip", "edition", "mcode", "models", "sv", "sys", "token"}));
}
