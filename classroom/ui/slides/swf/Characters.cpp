/*
 * Applies colour transforms and joins two into one. The result of then() does the work of both,
 * but map() limits the values to 0 to 255 only once, at the end.
 */
#include "classroom/ui/slides/swf/Characters.h"

#include <cmath>

namespace swf {

QRgb ColourTransform::map(QRgb colour) const
{
    const auto channel = [this](int index, int value) {
        return int(std::fmin(std::fmax(value * multiply[index] + add[index], 0), 255));
    };
    return qRgba(channel(0, qRed(colour)), channel(1, qGreen(colour)), channel(2, qBlue(colour)),
                 channel(3, qAlpha(colour)));
}

ColourTransform ColourTransform::then(const ColourTransform &outer) const
{
    ColourTransform both;
    for (std::size_t i = 0; i < multiply.size(); ++i) {
        both.multiply[i] = multiply[i] * outer.multiply[i];
        // The outer factor scales the inner summand too: adding 10, then halving and adding 20,
        // adds 25 in all.
        both.add[i] = add[i] * outer.multiply[i] + outer.add[i];
    }
    return both;
}

}
