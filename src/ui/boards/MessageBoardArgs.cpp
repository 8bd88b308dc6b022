/*
 * Checks access to the arguments of a message board and puts them into its texts. Each argument
 * carries both its value and a text made from it, so that errors and placeholders can show it
 * whatever its type is.
 */
#include "ui/boards/MessageBoardArgs.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Errors.h"
#include "engine/text/MarkedText.h"

namespace BX::Core::Engine::UILegacy {

std::string MessageBoardArg::Escape(std::string_view text) { return engine::ParsedText::Escape(text); }

void MessageBoardArg::ThrowInvalidCast(const std::type_info& wanted) const {
    throw base::InvalidCastException("The argument '" + m_text + "' of a message board is a " +
                                     base::TypeName(m_value.type()) + ", not a " + base::TypeName(wanted));
}

const MessageBoardArg& MessageBoardArgs::ValueAt(size_t index) const {
    if (index >= Count())
        throw base::ArgumentOutOfRangeException("index", "A message board lacks argument " + base::ToText(index) + ".");
    return m_values[index];
}

// Numbers are formatted here and not when the argument is created: integers are grouped and
// doubles get the local decimal point. Everything else, such as names, enumerations and lists,
// uses its stored text.
std::string MessageBoardArgs::Fill(std::string_view text) const {
    std::vector<std::string> texts;
    for (const MessageBoardArg& value : m_values)
        texts.push_back(value.Is<int64_t>()  ? Numbers::FormatGrouped(value.As<int64_t>())
                        : value.Is<double>() ? Numbers::LocalizeDecimalPoint(value.Text())
                                             : value.Text());
    return StringExt::Fill(text, texts);
}

}
