#include "app/texts/Numbers.h"

#include "app/texts/StringExt.h"

std::string Numbers::FormatGrouped(int64_t number, int32_t groupSize) {
    std::string text = std::to_string(number);
    // A negative number begins with a minus sign, which is never separated from the first digit.
    for (int32_t position = int32_t(text.size()) - groupSize; position > (number < 0); position -= groupSize)
        text.insert(size_t(position), GroupSeparator);
    return text;
}

std::string Numbers::LocalizeDecimalPoint(std::string number) {
    const size_t point = number.find('.');
    if (point != number.npos && StringExt::HasTranslate("decimal_point"))
        number.replace(point, 1, StringExt::Translate("decimal_point"));
    return number;
}
