#include "app/basicdata/ScreenVersionView.h"

#include "app/common/VUDFileHelper.h"

using namespace subjects;

ScreenVersionView::ScreenVersionView(const QString &subject, Type type) : ChooserView("~请选择版本~")
{
    ChoiceGrid *grid = addGrid();
    grid->setChoices(versions(currentSection(), subject), rememberedVersion(subject, type));
    connect(grid, &ChoiceGrid::chosen, this, [this](const Entry &version) {
        emit screenVersionWithVersion(version.name);
        dismissFloatView();
    });
}

QString ScreenVersionView::rememberedVersion(const QString &subject, Type type)
{
    return type == Type::StarTeacher ? remembered(keys::starTeacher_Info)["version"].toString()
                                     : remembered(keys::synchronousTest_Info)[subject.mid(2)].toString();
}
