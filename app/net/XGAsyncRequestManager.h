#pragma once

#include "app/net/Reply.h"

#include <QDeadlineTimer>
#include <QNetworkAccessManager>
#include <QSet>

#include <chrono>

class QHttpMultiPart;
struct Question;

/// The client of the service's HTTP interface: one method for each thing that the service can be asked.
/// A POST is sent once, even when its answer is lost, and shows by itself why it failed;
/// after a GET, or a refusal, call showProgressHUDWith().
/// Where the answer to a change of the account is lost, the service is asked how things stand, and who waits hears yes
/// when the change is there.
class XGAsyncRequestManager : public QObject
{
public:
    using BodyBlock = std::function<void(QHttpMultiPart &)>;

    static XGAsyncRequestManager &shareManager();

    /// Shows the student why a request failed or was refused.
    void showProgressHUDWith(const Reply &reply);

    // Signing in, and what protects the account
    void loginWithPhoneOrAccount(const QString &account, const QString &password, const Completion &done);
    void reLoginWithToken(const QString &token, const QString &mcode, const Completion &done);
    void userExitsWithToken(const QString &token, const Completion &done);
    void registerWithMobile(const QString &mobile, const Completion &done);
    void registerWithMobile(const QString &mobile, const QString &verify, const QString &pass, const QString &passAgain,
                            const QString &verify_token, const Completion &done);
    void verifyforgetWithMobile(const QString &mobile, const Completion &done);
    void forgetPassWithToken(const QString &verify_token, const QString &mobile, const QString &pass,
                             const QString &pass2, const QString &verify, const Completion &done);
    void t_teacherForgetPassWordSendVerifyEmailCodeWithEmail(const QString &email, const Completion &done);
    void forgetPassEmailWithmobile(const QString &mobile, const QString &pass, const QString &pass2,
                                   const QString &verify, const Completion &done);
    void t_teacherCheckPassWordWithPwd(const QString &password, const Completion &done);
    void editPasswordWithPass(const QString &pass, const QString &pass2, const Completion &done);
    void getuserrMobileCompleteBlock(const Completion &done);
    void t_teacherChangePassWordWithChange_mobile(const QString &mobile, const QString &verify,
                                                  const QString &verify_token, const Completion &done);
    void t_teacherSendChangeEmailVerifyEmailCodeWithEmail(const QString &email, const Completion &done);
    void t_teacherVerifyEmailCodeWithEmail(const QString &email, const QString &verify, const Completion &done);
    void t_teacherChangeWithChange_email(const QString &email, const QString &verify, const Completion &done);
    void settingpwdWithmobile(const QString &mobile, const QString &pay_pass, const QString &pay_pass2,
                              const Completion &done);
    void istruepwdWithPay_pass(const QString &pay_pass, const Completion &done);
    void fixpwdWithmobile(const QString &mobile, const QString &pay_pass, const QString &pay_pass2,
                          const QString &verify, const QString &verify_token, const Completion &done);

    // Profile, feedback and the daily sign-in
    void myInfoDetailCompleteBlock(const Completion &done);
    /// The same without a word to the student, for who only wants to know whether the token still counts.
    void askWhetherSignedIn(const Completion &done);
    void myInfoEditpic(const QString &pic, const QString &full_name, const QString &address, const QString &school_t,
                       qint64 sex, qint64 province, qint64 city, qint64 county, qint64 unit_id, const Completion &done);
    void editunit_tWithSchool_t(const QString &school_t, qint64 province, qint64 city, qint64 county, qint64 unit_id,
                                const Completion &done);
    void addMymessagesSebdWithContent(const QString &content, const Completion &done);
    void getMySignCompleteBlock(const Completion &done);

    // Friends and friend requests
    void getStu_FriendAndClassCompleteBlock(const Completion &done);
    void stu_searchFriendsWithmark(const QString &mark, const Completion &done);
    void stu_AddFriendsWithName(const QString &name, const QString &request_msg, const Completion &done);
    void stu_WillFrinedsCompleteBlock(const Completion &done);
    void StuPersonAspectorRefusewithfrom_uid(qint64 from_uid, const QString &from_ucode, qint64 respond,
                                             const Completion &done);
    void delStuFriendReqWithID(const QString &id, const Completion &done);
    void stu_fixFriendsWithfriend_id(const QString &friend_id, const QString &note_name, const Completion &done);
    void stu_DeleteFriendsWithfriend_id(const QString &friend_id, const Completion &done);
    void offlinefriendwithuser_code(const QString &user_code, const Completion &done);
    void getUserMobileByCodeCompleteBlock(const Completion &done);

    // Notices, help, versions and the home page
    void getSystemNotificationListCompleteBlock(const Completion &done);
    void getHelpinfoDetailWithID(qint64 id, const Completion &done);
    void myVersionCompleteBlock(const Completion &done);
    void getOTOVersionCompleteBlock(const Completion &done);
    void rollPicWithCompleteBlock(const Completion &done);
    void debrisfragWithCompleteBlock(const Completion &done);

    // Questions to teachers
    void s_GetAllSubjectsWithgrade_id(qint64 grade_id, qint64 subject_id, const Completion &done);
    void s_AddAskContentWithcontent(const QString &content, const QString &pic, const QString &grade_id,
                                    const QString &subject_id, const QString &integration, const Completion &done);
    void s_AddAskContentWithcontent(const QString &content, const QString &grade_id, const QString &subject_id,
                                    const QString &integration, const Completion &done);
    void getProblemListWithPage(qint64 page, qint64 size, const Completion &done);
    void getProblemDetailWithID(qint64 id, qint64 page, qint64 size, const Completion &done);
    void problemDelWithID(qint64 id, const Completion &done);
    void adoptAnwserWithask_id(const QString &ask_id, const QString &answer_id, const QString &teacher_id,
                               const QString &integration, const Completion &done);

    // Instant response and tutoring
    void sendImageToTeacherWithSubject(const QString &subject_id, const QString &grade_id, const QString &imgURL,
                                       const QString &type, const Completion &done);
    /// These two also settle what a student has left behind, who is named by the token that they had.
    void stopFindTeacherWithQuestionID(const QString &question_id, const Completion &done, const QString &token = {});
    void showBillingInfoWithroom_id(const QString &room_id, const Completion &done, const QString &token = {});

    // Live rooms and micro-lectures
    void getLivePlayListWithState(const QString &state, const QString &area_id, qint64 page, qint64 size,
                                  const Completion &done);
    void getLivePlayListWithStateAndSubject(const QString &state, const QString &subject_id, qint64 page, qint64 size,
                                            const Completion &done);
    void userInRoomWithID(const QString &id, const QString &userID, const Completion &done);
    void userOutRoomWithID(const QString &id, const QString &userID, const Completion &done);
    void getWeikeAllAreaListWithCompleteBlock(const Completion &done);
    void getWeikeAllSubjectListWithCompleteBlock(const Completion &done);
    void shareWithSharePaperId(const QString &id, const Completion &done);

    // Subjects, trees and practice sets
    void getPaperScreenSubjectCompleteBlock(const Completion &done);
    void getAllSubjectListWithCompleteBlock(const Completion &done);
    void getCategoryByID(const QString &displayName, const Completion &done);
    void getCategoryByChaptersWith(qint64 id, const Completion &done);
    void questionIsExitWithQuesID(qint64 quesID, const Completion &done);
    void getRandomQuetionsWithKey(const QString &key, const QString &subjectName, const QString &type,
                                  const QString &difficulty, qint64 count, const Completion &done);
    void getRandomQuetionsWithTeach(const QString &teach, const QString &subjectName, const QString &type,
                                    const QString &difficulty, qint64 count, const Completion &done);
    void getRandomQuetionsWithTreeID(qint64 id, const QString &categoryName, const QString &subjectName,
                                     const QString &categoryType, const QString &order_type, const QString &is_zhen,
                                     const Completion &done);

    // Practice answers and history; ExamData is a JSON text
    void submitPracticeWithCategory(const QString &category, qint64 subjectID, const QString &ExamData,
                                    const Completion &done);
    void addPracticeHistoryWithCategory(const QString &category, qint64 subjectID, qint64 isOver,
                                        const QString &endTime, const QString &startTime, const QString &ExamData,
                                        const Completion &done);
    void updatePracticeHistoryWithHistoryID(qint64 id, const QString &category, qint64 subjectID, qint64 isOver,
                                            const QString &endTime, const QString &startTime, const QString &ExamData,
                                            const Completion &done);
    void historyListWithPage(qint64 page, qint64 size, qint64 subjectID, const Completion &done);
    void historyDetailHistoryID(qint64 id, const Completion &done);

    // Papers
    /// The filters "subject", "area", "year" and "paper_kind"; empty ones are left out.
    void getPaperListWithPage(qint64 page, qint64 size, const QVariantMap &Screening, const Completion &done);
    void getTeacherPaperWithNode_str(const QString &node_str, const QString &section, const QString &grade_id,
                                     const QString &subjectName, qint64 page, qint64 size, const Completion &done);
    void getPaperListBySection(const QString &section, const QString &subject_name, const Completion &done);
    void getPaperListenListWithSubjectName(const QString &subjectName, qint64 page, qint64 size,
                                           const Completion &done);
    void getTeacherPaperDetailByPaperID(const QString &id, const Completion &done);
    void getiPadPaperQuestionsWithKey(const QString &key, const QString &values, const Completion &done);
    void getPaperQuestionsWithKey(const QString &key, const QString &values, const Completion &done);
    void getFamousReadListCompleteBlock(const Completion &done);

    // The collection and the wrong-question book
    void addPadCollectionWithSujectID(qint64 subjectID, const QString &quesID, const QString &origKeyID,
                                      const QString &origKeyCascadeID, const QString &type, const Completion &done);
    void cancelPadCollectionWithQuesID(const QString &quesID, const Completion &done);
    void cancelPadErrorRecognitionWithQuesID(const QString &quesID, const Completion &done);
    void getCollectionQuesCountGroupSubjectCompleteBlock(const Completion &done);
    void getErrorQuesCountGroupSubjectCompleteBlock(const Completion &done);
    void getCollectionQuestionTreeWithSubjectID(const QString &subjectID, const Completion &done);
    void getErrorQuestionTreeWithSubjectID(const QString &subjectID, const Completion &done);
    void getCollectionQuesByKeyID(const QString &origKeyID, qint64 page, qint64 size, const Completion &done);
    void getWrongQuesByKeyID(const QString &origKeyID, qint64 page, qint64 size, const Completion &done);
    void addCollectionWithQuesID(qint64 quesID, qint64 subjectID, const Completion &done);
    void cancelCollectionWithQuesID(qint64 quesID, const Completion &done);
    void collectionListWithPage(qint64 page, qint64 size, qint64 subjectID, const Completion &done);
    void addErrorQuestionWithQuesID(const QString &quesID, qint64 subjectID, const Completion &done);
    void cancelErrorQuestionWithQuesID(qint64 quesID, const Completion &done);
    void errorQuestionListWithPage(qint64 page, qint64 size, qint64 subjectID, const Completion &done);

    // Homework and downloads; questions is a JSON text
    void getHomeWorkListWithWork_name(const QString &work_name, qint64 page, qint64 size, qint64 subjectID,
                                      const Completion &done);
    void getHomeworkDetailWithHomeworkID(const QString &homeworkID, const QString &homework_status,
                                         const Completion &done);
    void homeworkSaveWithHomeworkID(const QString &homeworkID, const QString &subject_id,
                                    const QString &homework_status, const QString &questions, const Completion &done);
    void paperDownLoadByPaperID(qint64 paperID, qint64 paperType, qint64 wordType, qint64 wordSize,
                                const Completion &done);
    /// The address must be on the service's own host, for the login token goes with it.
    void downloadwithUrl(const QString &url, qint64 paperID, const Completion &done);

    // Push messages
    void getPushListWithdevice_token(const QString &device_token, qint64 page, qint64 size, const Completion &done);
    void getPushIsReadWithdevice_token(const QString &device_token, qint64 pushId, qint64 is_read,
                                       const Completion &done);

    // Reference data
    void getDataVersionCompleteBlock(const Completion &done);
    void getSubjectListCompleteBlock(const Completion &done);
    void getQuestionTypeListCompleteBlock(const Completion &done);
    void getExaminationTypeListCompleteBlock(const Completion &done);
    void getOtherDataListCompleteBlock(const Completion &done);
    void getSubjectToTeachVersionCompleteBlock(const Completion &done);
    void getTeachTreeWith(const QString &subject, const Completion &done);
    void getKnowledgeTreeWith(const QString &subject, const Completion &done);

    // Areas and schools
    void getSchoolProvinceListCompleteBlock(const Completion &done);
    void getSchoolCityListCompleteBlock(const Completion &done);
    void getSchoolCountyListCompleteBlock(const Completion &done);
    void getSchoolListWithregion_id(qint64 region_id, const Completion &done);

    // Wallet and points
    void getmywalletComoleteBlock(const Completion &done);
    void getmywallet_listWithPage(qint64 page, qint64 size, const Completion &done);
    void getRechargeMoneyWithType(qint64 type, const QString &price, const Completion &done);
    void orderAddUnionpayWithType(qint64 type, qint64 product_id, const Completion &done);
    void getMyIntegralWithPage(qint64 page, qint64 size, const Completion &done);

    // Uploads; a null file sends the fields alone
    void myFilesAddWithac(const QString &ac, const QByteArray &data, const QString &name, const QString &filename,
                          const QString &mimeType, const Completion &done);
    void myPicAddToOTOWithac(const QString &ac, const QByteArray &data, const QString &name, const QString &filename,
                             const QString &mimeType, const Completion &done);

    // What the operations are made of

    /// The fields that go with most requests, with the operation's own over them.
    static QVariantMap urlParameters(const QVariantMap &own = {});
    static QVariantMap urlParameters1(const QVariantMap &own = {}); ///< for the other edition
    static QString getIPAddress();                                  ///< "error" when the machine has none

    /// Addresses on the main interface, the payment interface and the question bank.
    static QString urlPHPString(const QString &path);
    static QString urlPAYString(const QString &path);
    static QString urlTKAPIString(const QString &path);

    /// Fields travel in ascending order of their names. The block may append further parts to the form.
    void sendPostMethod(const QString &url, const QVariantMap &fields, const Completion &done);
    void sendPostMethod(const QString &url, const QVariantMap &fields, const BodyBlock &constructBody,
                        const Completion &done);
    void sendGETMethod(const QString &url, const QVariantMap &fields, const Completion &done);
    void cancelAllOperations();
    void forgetCookies();
    bool isIdle() const; ///< no request is on its way

    /// How long a request may go without a sign of life.
    std::chrono::milliseconds timeout = std::chrono::seconds(30);

private:
    explicit XGAsyncRequestManager(QObject *parent);

    void post(const QString &path, const QVariantMap &own, const Completion &done);
    void postQuietly(const QString &path, const QVariantMap &own, const Completion &done);
    /// For what is done once: when its answer is lost, the question settles what is told.
    void change(const QString &path, const QVariantMap &own, const Question &question, const Completion &done);
    /// The same for what can be asked for again: the service does it once, or tells that it is done.
    void change(const QString &path, const QVariantMap &own, const Completion &done);
    void settle(const QString &path, const Question &question, const Reply &first, const Completion &done,
                QDeadlineTimer patience);
    void tell(const Reply &reply, const Completion &done);
    void editProfile(const QVariantMap &own, const Completion &done);
    void get(const QString &path, const QVariantMap &own, const Completion &done);
    void upload(const QString &path, const QString &ac, const QByteArray &data, const QString &name,
                const QString &filename, const QString &mimeType, const Completion &done);
    QNetworkRequest request(const QUrl &url);
    QNetworkReply *sendForm(const QString &url, const QVariantMap &fields, const BodyBlock &constructBody = {});
    void await(QNetworkReply *reply, std::function<void(const Reply &)> done);
    void giveUpOn(const QString &host, Reply::Failure reason);
    QList<QNetworkReply *> running() const;

    QNetworkAccessManager manager;
    bool isPathLost = false;
    QSet<QString> unsettled; // the changes that may have been made without anybody knowing
};

/// The service, for short.
inline XGAsyncRequestManager &api() { return XGAsyncRequestManager::shareManager(); }
