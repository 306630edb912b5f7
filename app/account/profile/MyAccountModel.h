#pragma once

#include <QVariantMap>

/// The profile as its screen shows and edits it. A text that the student has not given is empty.
struct MyAccountModel {
    static constexpr char noPicture[] = "defaultPhtoto_gray";

    static MyAccountModel setDataWithDic(const QVariantMap &results)
    {
        const auto given = [&](const char *key) {
            return results[key].toString() == "0" ? "" : results[key].toString();
        };
        const int sex = results["sex"].toInt();
        return {.pic = given("pic").isEmpty() ? noPicture : given("pic"),
                .nick = given("full_name"),
                .myID = given("user_code"),
                .mobile = given("mobile"),
                .sex = sex == 1 || sex == 2 ? sex : 0,
                .address = given("address"),
                .school_t = given("school_t")};
    }

    QString pic;
    QString nick;
    QString myID;
    QString mobile;
    int sex = 0; // 1 male, 2 female, 0 undisclosed
    QString address;
    QString school_t;

    bool operator==(const MyAccountModel &) const = default;
};

/// The rows of the profile, in their order.
enum class ProfileField { Avatar, Name, School, Sex, Account, Address };
