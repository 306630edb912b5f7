/*
 * Shows the profile and edits it in a working copy. getData() fills both stored and model from the
 * reply; the editors, the sheets and the avatar upload change model alone, and each change calls
 * reloadData(). Saving sends the model together with the area ids held in the settings, while
 * leaving compares model with stored to see whether to ask. Until a profile has arrived, stored is
 * empty, the list has no rows and saving has no action.
 */
#include "app/account/profile/ZZMyAccountViewController.h"

#include "app/account/profile/AreaSteps.h"
#include "app/account/profile/EditMessageViewController.h"
#include "app/account/profile/MyAccountTableViewCell.h"
#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/utils/UploadPicture.h"
#include "app/common/views/RKCropImageController.h"
#include "app/common/views/XGNoDataView.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "app/session/People.h"
#include "app/session/Session.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/device/Photos.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int rowsOfGroup = 3;

// Relies on the order of ProfileField and on three rows in each section: section 1, row 0 gives 3,
// which is Sex.
ProfileField fieldAt(ListIndex index) { return ProfileField(index.section * rowsOfGroup + index.row); }

}

void ZZMyAccountViewController::viewDidLoad()
{
    setTitle("个人资料");
    setLeftItem({.picture = "nav_back", .tapped = [this] { clickLeftItem(); }});
    list = new ListView(this);
    place(list, [this] { return rect(); });
    list->setLook({.ground = theme::background});
    // No sections before the profile is known, which leaves room for the retry view if loading
    // fails.
    list->sectionCount = [this] { return stored ? 2 : 0; };
    list->sectionHeight = [](int) { return theme::gap; };
    list->rowsIn = [](int) { return rowsOfGroup; };
    list->heightAt = [](ListIndex index) { return fieldAt(index) == ProfileField::Avatar ? 78 : 48; };
    list->showRows<MyAccountTableViewCell>(
        [this](ListIndex index, MyAccountTableViewCell &cell) { cell.confirnDataWithDic(fieldAt(index), model); });
    list->tappedAt = [this](ListIndex index) { edit(fieldAt(index)); };
    // The picker reports a school by this signal and keeps the name in the settings. Only the name
    // is taken here; the ids stay in the settings until clickRightItem() reads them.
    connect(&Notifications::instance(), &Notifications::chooseSchool, this, [this] {
        model.school_t = settings().text(keys::school);
        reloadData();
    });
    // Runs before the request so that the save item is there from the start, though without an
    // action.
    reloadData();
    getData();
}

void ZZMyAccountViewController::viewRemoved()
{
    // The names of the picker's choices serve only while the profile is open. The area ids are not
    // removed here; takeProfile() overwrites them on the next load.
    for (const char *key : {keys::schoolProvince, keys::schoolCity, keys::schoolCounty, keys::school})
        settings().remove(key);
}

void ZZMyAccountViewController::getData()
{
    showHud("数据加载中...");
    api().myInfoDetailCompleteBlock({this, [this](const Reply &reply) {
                                         hideHud();
                                         takeProfile(reply);
                                     }});
}

void ZZMyAccountViewController::takeProfile(const Reply &reply)
{
    // Checked before the general failure, because trying again cannot help someone who is not
    // signed in.
    if (reply.err_no() == session::notSignedIn) {
        settings().set(keys::picChange, 1); // the me tab asks too, and offers the login
        Alert{.title = "温馨提示", .message = "您还没有登录,请先登录!", .buttons = {text("cancel"), text("ok")}}.show();
        return goBack(*this);
    }
    const QVariantMap results = reply.results().toMap();
    // An accepted reply without data counts as a failure too. stored stays as it was, so an empty
    // profile cannot be edited and saved over the real one.
    if (!reply.isAccepted() || results.isEmpty()) {
        list->setEmptyView(XGNoDataView::retrying([this] { getData(); }));
        return;
    }
    // Saving sends them back. Where there are none, those of a choice that was given up must go.
    for (const char *key : {keys::province, keys::city, keys::county, keys::unit_id})
        settings().set(key, integerForm(results[key]));
    // Both start out equal, so leaving without a change does not ask.
    stored = model = MyAccountModel::setDataWithDic(results);
    reloadData();
}

void ZZMyAccountViewController::reloadData()
{
    list->reload();
    // A new item is built each time; it gets its action once stored has a value.
    BarItem save{.text = "保存"};
    if (stored)
        save.tapped = [this] { clickRightItem(); };
    setRightItem(save);
}

void ZZMyAccountViewController::edit(ProfileField tag)
{
    switch (tag) {
    case ProfileField::Avatar: return chooseAvatar();
    case ProfileField::Name: return editText(tag, model.nick);
    case ProfileField::Sex: return chooseSex();
    case ProfileField::Address: return editText(tag, model.address);
    case ProfileField::Account: return;
    case ProfileField::School:
        // A school can be picked only while there is none. After a choice in this visit school_t
        // is filled, so the row no longer opens the picker.
        if (model.school_t.isEmpty())
            navigation()->push(new AddProvinceViewController({.reg = false}));
    }
}

// The reference must be to a member of model: the connection keeps it after this method returns,
// and it stays valid because model lives as long as this screen, the connection's context.
void ZZMyAccountViewController::editText(ProfileField tag, QString &value)
{
    auto *editor = new EditMessageViewController(tag, value);
    connect(editor, &EditMessageViewController::updateValueWithString, this, [this, &value](const QString &text) {
        value = text;
        reloadData();
    });
    navigation()->push(editor);
}

void ZZMyAccountViewController::chooseSex()
{
    ActionSheet{.choices = {"男", "女", "保密"},
                .chosen =
                    [this](int choice) {
                        // Turns the order of the sheet into the values of the model: 男 is choice 0
                        // and becomes 1, 女 is 1 and becomes 2, 保密 is 2 and becomes 0.
                        model.sex = (choice + 1) % 3;
                        reloadData();
                    }}
        .show(this);
}

void ZZMyAccountViewController::chooseAvatar()
{
    ActionSheet{.choices = {"拍照", "从手机相册中选择"},
                .chosen =
                    [this](int choice) {
                        if (choice == 0)
                            photos::take(this, [this](const QImage &photo) { cropAvatar(photo); });
                        else
                            photos::choose(this, 1,
                                           [this](const QList<QImage> &photos) { cropAvatar(photos.first()); });
                    }}
        .show(this);
}

void ZZMyAccountViewController::cropAvatar(const QImage &photo)
{
    auto *crop = new RKCropImageController(photo, CropShape::Square);
    // Queued, so the upload starts from the event loop after the crop screen's signal has
    // returned, with its own copy of the image.
    connect(crop, &RKCropImageController::cropImageViewControllerDidFinished, this,
            &ZZMyAccountViewController::uploadAvatar, Qt::QueuedConnection);
    present(crop);
}

void ZZMyAccountViewController::uploadAvatar(const QImage &picture)
{
    const Completion uploaded = waitingForYes("上传图片中...", this, [this](const Reply &reply) {
        const QString address = reply.results("url").toString();
        // A confirmed reply may still lack the address; then the old picture stays in the model.
        if (address.isEmpty())
            return hints::showError(text("profile.uploadFailed"));
        // Only the working copy changes. The profile refers to the new picture once it is saved.
        model.pic = address;
        reloadData();
    });
    // The JPEG is made off the main thread, since that can take a while for a large photo. The
    // picture is captured by value, because the reference does not outlast this call.
    inBackground([picture] { return jpegForUpload(picture); }, this,
                 [uploaded](const QByteArray &jpeg) {
                     api().myFilesAddWithac("public", jpeg, "filename", ".jpg", "image/jpeg", uploaded);
                 });
}

void ZZMyAccountViewController::clickRightItem()
{
    if (model.nick.isEmpty())
        return hints::showError("请先输入姓名/昵称");
    // Runs only once the service has confirmed. stored still holds the old profile here, which is
    // what lets the comparisons find a changed picture or name.
    const auto saved = [this](const Reply &) {
        if (model.pic != stored->pic)
            settings().set(keys::picChange, 1);
        if (model.nick != stored->nick)
            settings().set(keys::nick, model.nick); // teachers and classmates see it at once
        People::shared().load();
        emit nameSaved(model.nick);
        goBack(*this);
    };
    // The ids come from the settings, where takeProfile() put those of the service and
    // SchoolPath::finish() may have replaced them with those of a new choice.
    api().myInfoEditpic(model.pic, model.nick, model.address, model.school_t, model.sex,
                        settings().integer(keys::province), settings().integer(keys::city),
                        settings().integer(keys::county), settings().integer(keys::unit_id),
                        waitingForYes(text("wait"), this, saved));
}

void ZZMyAccountViewController::clickLeftItem()
{
    // Without a loaded profile there is nothing to lose. Otherwise all fields are compared, so a
    // value changed and then changed back does not ask.
    if (!stored || model == *stored)
        return goBack(*this);
    Alert{.message = "您的资料已修改，是否保存？",
          .buttons = {"放弃保存", "保存"},
          .chosen =
              [this](int button, const QStringList &) {
                  // Button 1 is 保存. It takes the same way as the save item, so an empty name keeps
                  // the student on this screen.
                  if (button == 1)
                      clickRightItem();
                  else
                      goBack(*this);
              },
          .mayBeLeft = true}
        .show(this);
}
