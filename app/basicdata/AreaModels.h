#pragma once

#include "app/common/modelBase.h"
#include "platform/ui/controls/Label.h"

/// An area with the areas in it.
struct CFRACityObject : modelBase<CFRACityObject> {
    QString name, zcode, Y, X, pinyin, deep, sort, father_id;
    QVariantList children;

    using Self = CFRACityObject;
    static constexpr Field fields[] = {{"name", &Self::name},
                                       {"children", &Self::children},
                                       {"zcode", &Self::zcode},
                                       {"Y", &Self::Y},
                                       {"X", &Self::X},
                                       {"pinyin", &Self::pinyin},
                                       {"deep", &Self::deep},
                                       {"sort", &Self::sort},
                                       {"father_id", &Self::father_id}};
};

/// A name with the room that it takes on a small button.
struct CFNameModel : modelBase<CFNameModel> {
    QString name;
    QSizeF size;

    QSizeF currentSize() const { return textSizeWithFont(name, theme::font(14)).boundedTo({100, 20}); }

    static constexpr Field fields[] = {{"name", &CFNameModel::name}};
};
