/*
 * Turns colours into hexadecimal text, clamping each part to 0 to 1 and dropping fractions: 0.5
 * gives 7F.
 */
#include "app/utils/ColorExt.h"

#include "base/Format.h"

uint8_t ColorExt::ToByte(float part) { return uint8_t(std::clamp(part, 0.0f, 1.0f) * 255); }
std::string ColorExt::ToHtmlString(engine::Color color) {
    return base::Format("#{0:X2}{1:X2}{2:X2}{3:X2}", ToByte(color.Red), ToByte(color.Green), ToByte(color.Blue),
                        ToByte(color.Opacity));
}
