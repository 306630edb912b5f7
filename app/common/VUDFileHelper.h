#pragma once

#include "platform/base/UserDefaults.h"

/// The application's settings, and the files in its Documents folder.
class VUDFileHelper
{
public:
    static UserDefaults &userDefaults() { return UserDefaults::standard(); }

    static QString filePath(const QString &name);
    static QString docPaths();
    static QString fileName(const QString &path);
    static bool isExistFile(const QString &name);

    /// Property lists.
    [[nodiscard]] static bool writeAppData(const QVariant &object, const QString &name);
    static QVariantMap readAppData(const QString &name);

    /// Null when there is no such file.
    static QByteArray readDataByFileName(const QString &name);
    static QByteArray readDataByFilePath(const QString &path);
};

/// The same, for short: settings().text(keys::token).
inline UserDefaults &settings() { return VUDFileHelper::userDefaults(); }

/// The settings that more than one screen reads or writes.
namespace keys {

// Login and profile
inline constexpr char token[] = "token";       // the service's login token; without one, nobody is signed in
inline constexpr char bLogin[] = "bLogin";     // signed in to the service
inline constexpr char bLoginCX[] = "bLoginCX"; // signed in to the messaging engine
inline constexpr char username[] = "username"; // of the messaging engine
inline constexpr char pwd[] = "pwd";           // of the messaging engine
inline constexpr char uid[] = "uid";           // kept as the service sends it
inline constexpr char nick[] = "nick";
inline constexpr char account[] = "account";     // last used to sign in
inline constexpr char StuMobile[] = "StuMobile"; // the e-mail address when there is no mobile number
inline constexpr char email[] = "email";
inline constexpr char pay_pass[] = "pay_pass";       // a pay password exists
inline constexpr char school_s[] = "school_s";       // the school is known
inline constexpr char sign_status[] = "sign_status"; // the daily sign-in, as the service sends it
inline constexpr char sign_day[] = "sign_day";       // the day that it told this of
inline constexpr char picChange[] = "picChange";     // profile or balance changed: the me tab reloads
inline constexpr char province[] = "province";
inline constexpr char city[] = "city";
inline constexpr char county[] = "county";
inline constexpr char unit_id[] = "unit_id";             // of the school
inline constexpr char myInfo[] = "myInfo";               // "full_name", "mobile" and "pic"
inline constexpr char own[] = "own";                     // "head_pic" and "user_code", as the friend list tells them
inline constexpr char verify_token5[] = "verify_token5"; // belongs to the code last sent to a new number
inline constexpr char verify_tokenPay[] = "verify_tokenPay"; // the same for a new pay password

// The choices in practice; all but the first hold one for each section
inline constexpr char section[] = "section";
inline constexpr char synchronousTest_Info[] = "synchronousTest_Info"; // a version for each subject
inline constexpr char starTeacher_Info[] = "starTeacher_Info";         // "subject", "subjectID" and "version"
inline constexpr char fiveYearReal_Paper[] = "fiveYearReal_Paper";     // these four: "subject" and "subjectID"
inline constexpr char fiveYearReal_Info[] = "fiveYearReal_Info";
inline constexpr char threeYearSimulate_Paper[] = "threeYearSimulate_Paper";
inline constexpr char threeYearSimulate_Info[] = "threeYearSimulate_Info";

// The names chosen in the school picker
inline constexpr char schoolProvince[] = "schoolProvince";
inline constexpr char schoolCity[] = "schoolCity";
inline constexpr char schoolCounty[] = "schoolCounty";
inline constexpr char school[] = "school";

// What the service allows
inline constexpr char pay[] = "pay";
inline constexpr char recharge[] = "recharge";

// Start, and the messaging servers
inline constexpr char firstStart_1[] = "firstStart_1"; // the guide pages were finished
inline constexpr char LoadBasicData_3[] = "LoadBasicData_3";
inline constexpr char identifier_appkey[] = "identifier_appkey";
inline constexpr char identifier_enable[] = "identifier_enable"; // use the private messaging servers
inline constexpr char identifier_imserver[] = "identifier_imserver";
inline constexpr char identifier_import[] = "identifier_import";
inline constexpr char identifier_restserver[] = "identifier_restserver";

// Badges and notices
inline constexpr char unreadMessagesCount[] = "unreadMessagesCount";
inline constexpr char addFriend[] = "addFriend";       // a friend request was not seen yet
inline constexpr char notRead[] = "notRead";           // a push message was not read yet
inline constexpr char isShowPicker[] = "isShowPicker"; // calls are refused meanwhile
inline constexpr char currentDay[] = "currentDay";     // of the start notice shown last
inline constexpr char currentDayTime[] = "currentDayTime";

// Tutoring
inline constexpr char socketContent[] = "socketContent"; // the last bill, until it has been seen

// Payments
inline constexpr char weiXinZhiFu[] = "weiXinZhiFu"; // under way: "1" an order, "2" a top-up
inline constexpr char BolCityList[] = "BolCityList"; // the stored city list may be trusted

}
