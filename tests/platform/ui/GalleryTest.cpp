#include "platform/ui/Touch.h"
#include "platform/ui/controls/Badge.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/PageDots.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/SearchBar.h"
#include "platform/ui/controls/SegmentedControl.h"
#include "platform/ui/controls/Switch.h"
#include "platform/ui/controls/TextArea.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/lists/ListCell.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/TabBarController.h"
#include "platform/ui/scrolling/PageView.h"
#include "platform/ui/scrolling/ScrollView.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>

// One example of each kind of screen, saved at every size as a picture to look at. A new screen may start as a copy.

namespace {

// A form: frames in points of the 320 x 568 design, texts, fields, buttons and what a touch does.
class NameExample : public ViewController
{
public:
    void viewDidLoad() override
    {
        setTitle("修改姓名");
        setBackground(theme::background);
        setRightItem({.text = "完成", .tapped = [this] { save(); }});
        setupForDismissKeyboard();

        auto *caption = new Label("姓名或昵称", {.size = theme::detail, .colour = theme::text}, this);
        place(caption, {15, 12, 290, 24});
        name = new TextField("请输入您的姓名/昵称(最长十个字符)", this);
        name->setMaxLength(10);
        name->accepts = [](int, int, const QString &typed) { return typed != " "; };
        connect(name, &TextField::returnPressed, this, [this] { save(); });
        place(name, {15, 40, 290, 40});

        auto *done = new Button("保存", filledButton, this);
        connect(done, &Button::clicked, this, [this] { save(); });
        place(done, {15, 96, 290, 44});
        auto *other = new Button("换一个", outlinedButton, this);
        place(other, {15, 150, 290, 44});
        auto *unavailable = new Button("暂不可用", filledButton, this);
        unavailable->setEnabled(false);
        place(unavailable, {15, 204, 290, 44});
        auto *help = new Label(
            "姓名会显示给您的老师和同学，修改之后他们会在聊天、作业和直播课里看到新的姓名。一个月可以修改三次，"
            "请认真填写您的真实姓名，方便老师批改作业。",
            {.size = theme::detail, .colour = theme::faint, .lines = 2}, this);
        place(help, {15, 256, 290, 40});
    }

private:
    void save()
    {
        if (name->text().isEmpty())
            Alert{.title = "注意", .message = "不能为空!", .buttons = {"确定"}}.show();
        else
            hints::showSuccess("已保存");
    }

    TextField *name = nullptr;
};

class HomeExample : public ViewController
{
public:
    void viewDidLoad() override
    {
        setTitle("首页");
        auto *open = new Label("修改姓名", {.colour = theme::accent, .alignment = Qt::AlignCenter}, this);
        place(open, {60, 200, 200, 40});
        onTap(open, [this] {
            auto *screen = new NameExample;
            screen->setHidesTabBar(true);
            navigation()->push(screen);
        });
    }
};

// A list in sections, with letters, row actions, pull to refresh and more at its end.
class FriendsExample : public ViewController
{
public:
    void viewDidLoad() override
    {
        setTitle("好友");
        list = new ListView(this);
        place(list, [this] { return rect(); });
        list->sectionCount = [this] { return int(letters.size()); };
        list->rowsIn = [](int section) { return section % 3 + 3; };
        list->sectionTitle = [this](int section) { return letters[section]; };
        list->indexLetters = [this] { return letters; };
        list->heightAt = [](ListView::Index) { return 50; };
        list->rowActions = [](ListView::Index) {
            return QList<ListView::RowAction>{{"备注", theme::accent, {}}, {"删除", theme::danger, {}}};
        };
        list->showRows<ListCell>([this](ListView::Index at, ListCell &cell) {
            cell.setPicture("person_tovani");
            cell.setTitle(QString("%1同学%2").arg(letters[at.section]).arg(at.row + 1));
            cell.setDetail(at.row % 2 ? "在线" : "");
            cell.setArrow(at.row == 0);
        });
        list->tappedAt = [this](ListView::Index at) { hints::showText(letters[at.section]); };
        list->pulled = [this] { list->endRefresh(); };
        list->reload();
    }

    ListView *list = nullptr;

private:
    const QStringList letters = QString("A B C D E F G H J K L M N P Q R S T W X Y Z #").split(' ');
};

// The controls that Qt has no fitting one for.
class ControlsExample : public ViewController
{
public:
    void viewDidLoad() override
    {
        setTitleView(new SegmentedControl({"新消息", "联系人"}, nullptr));
        navigationItem().titleView->setMaximumSize(160, 28);
        setBackground(theme::background);
        auto *search = new SearchBar("搜索", this);
        place(search, {0, 0, 320, 48});
        auto *view = new ScrollView(this);
        place(view, {0, 48, 320, 456});
        QWidget *content = view->content();

        auto *pages = new PageView(content);
        auto *dots = new PageDots(content);
        pages->pageCount = [] { return 3; };
        pages->makePage = [](int page) {
            return new Label(QString("第%1页").arg(page + 1),
                             {.size = 24, .colour = theme::faint, .alignment = Qt::AlignCenter}, nullptr);
        };
        connect(pages, &PageView::turned, dots, &PageDots::setCurrent);
        dots->setCount(3);
        place(pages, {0, 0, 320, 120});
        place(dots, {0, 100, 320, 20});
        pages->reload();

        auto *card = new Panel({.border = theme::line, .radius = 5}, content);
        place(card, {10, 130, 300, 90});
        auto *head = new PictureView("person_tovani", card);
        head->setGeometry(12, 15, 50, 50);
        auto *count = new Badge(card);
        count->setCount(12);
        count->moveCentre({60, 18});
        for (const bool isOn : {true, false}) {
            auto *toggle = new Switch(card);
            toggle->setAccessibleName("新消息通知");
            toggle->setChecked(isOn);
            toggle->move(isOn ? 100 : 170, 25);
        }

        auto *area = new TextArea("请输入您的家庭住址", content);
        place(area, {10, 230, 300, 100});
        auto *share = new Button("分享", {.text = theme::text, .fill = theme::clear, .size = theme::detail}, content);
        share->setPicture("tb_message_pressed", {30, 30});
        share->setPictureAbove(true);
        place(share, {10, 340, 80, 60});
        auto *bottom = new Label("最后一行", {.alignment = Qt::AlignCenter}, content);
        place(bottom, {0, 600, 320, 30});
    }
};

class Gallery : public testing::TestWithParam<QSize>
{
protected:
    void save(Window &window, const QString &name)
    {
        savePicture(window, QString("gallery-%1-%2").arg(name).arg(window.width()));
    }

    std::unique_ptr<Window> tabs()
    {
        auto *tabs = new TabBarController;
        tabs->setTabs({{new NavigationController(new HomeExample), "tb_index", "tb_index_pressed", "首页"},
                       {new NavigationController(new HomeExample), "tb_message", "tb_message_pressed", "消息"},
                       {new NavigationController(new HomeExample), "tb_user", "tb_user_pressed", "我的"}});
        return showScreen(tabs, GetParam());
    }
};

TEST_P(Gallery, Form)
{
    auto window = tabs();
    save(*window, "tabs");
    ASSERT_TRUE(tapText("修改姓名"));
    save(*window, "form");
    ASSERT_TRUE(tapText("完成"));
    save(*window, "alert");
    ASSERT_TRUE(tapText("确定"));
    type(findText("请输入您的姓名/昵称(最长十个字符)"), "Li Lei");
    ASSERT_TRUE(tapText("保存"));
    EXPECT_EQ(hints::current(), "已保存");
    save(*window, "success");
    hints::showProgress("登录中...", window.get());
    save(*window, "progress");
    hints::endProgress(window.get());
    hints::showText("网络连接失败，请检查您的网络设置后再试一次");
    save(*window, "text");
}

TEST_P(Gallery, List)
{
    auto *friends = new FriendsExample;
    auto window = showScreen(new NavigationController(friends), GetParam());
    save(*window, "list");
    ListView *list = friends->list;
    drag(list, {200, 300}, {200, 200});
    drag(list, {250, 150}, {80, 150});
    EXPECT_TRUE(waitFor([] { return findText("删除"); }));
    save(*window, "list-actions");
}

TEST_P(Gallery, Controls)
{
    auto window = showScreen(new NavigationController(new ControlsExample), GetParam());
    save(*window, "controls");
    ActionSheet{.title = "选择照片", .choices = {"拍照", "从相册选择", "删除"}, .destructive = 2}.show(window.get());
    save(*window, "choices");
    ASSERT_TRUE(tapText("取消"));
    QList<int> chosen;
    Picker{.title = "年级",
           .columns = {{"初中", "高中"}, {"一年级", "二年级", "三年级"}},
           .selected = {1, 1},
           .chosen = [&](const QList<int> &rows) { chosen = rows; }}
        .show(window.get());
    save(*window, "picker");
    ASSERT_TRUE(tapText("确定"));
    EXPECT_EQ(chosen, (QList{1, 1}));
    tap(findText("搜索"));
    save(*window, "search");
}

// Every picture that the tables have, with its name.
TEST(PictureGallery, Tables)
{
    theme::apply();
    constexpr int columns = 14;
    constexpr QSize cell(90, 84);
    for (const QFileInfo &table : QDir(":/pictures").entryInfoList({"*.json"})) {
        QFile file(table.filePath());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        const QStringList names = QJsonDocument::fromJson(file.readAll()).object().keys();
        Panel sheet({.fill = QColor(0xdd, 0xe4, 0xec)}, nullptr);
        sheet.resize(columns * cell.width(), (int(names.size()) / columns + 1) * cell.height());
        for (int index = 0; index < names.size(); ++index) {
            const QRect place(QPoint(index % columns * cell.width(), index / columns * cell.height()), cell);
            auto *picture = new PictureView(names[index], &sheet);
            picture->setGeometry(place.adjusted(15, 4, -15, -20));
            auto *name = new Label(names[index], {.size = 10, .alignment = Qt::AlignCenter}, &sheet);
            name->setGeometry(place.adjusted(2, 64, -2, 0));
        }
        savePicture(sheet, "pictures-" + table.baseName());
    }
}

TRY_AT_EVERY_SIZE(Gallery);

}
