#pragma once

#include "engine/animation/Curve.h"
#include "engine/render/SpriteRenderer.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Common {

/// The two colours between which something blinks.
class BlinkingColorBase : public engine::Component {
public:
    virtual engine::Color GetBlinkingColorFrom() const = 0;
    virtual engine::Color GetBlinkingColorTo() const = 0;
    RECORD(BlinkingColorBase)
};

class BlinkingColorCustom final : public BlinkingColorBase {
public:
    engine::Color GetBlinkingColorFrom() const override { return m_blinkingColorFrom; }
    engine::Color GetBlinkingColorTo() const override { return m_blinkingColorTo; }
    RECORD(BlinkingColorCustom)

private:
    engine::Color m_blinkingColorFrom{0, 0, 0, 1}, m_blinkingColorTo;
};

/// Uses the shared colours of all screens. Not used by any template yet.
class BlinkingColorShared final : public BlinkingColorBase {
public:
    engine::Color GetBlinkingColorFrom() const override;
    engine::Color GetBlinkingColorTo() const override;
    RECORD(BlinkingColorShared)
};

/// Blinks while the mouse is over the widget, and then restores its colour.
class HoverBlinking : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override;
    virtual void HoverChanged();
    RECORD(HoverBlinking)

protected:
    /// The colour to change.
    virtual engine::Color& Target() = 0;

    engine::Curve m_curve; // 0 is the first colour, 1 is the second; repeats at the end
    engine::Handle<BlinkingColorBase> m_colorProvider;

private:
    engine::Color m_color; // the original colour
    float m_time = -1;     // the position on the curve; below 0: not blinking
};

class HoverBlinkingImage final : public HoverBlinking {
    engine::Color& Target() override { return m_image->Color; }
    engine::Handle<engine::SpriteRenderer> m_image;
    RECORD(HoverBlinkingImage)
};

/// Not used by any template yet.
class HoverBlinkingText final : public HoverBlinking {
    engine::Color& Target() override { return m_text->Color; }
    engine::Handle<ZRText> m_text;
    RECORD(HoverBlinkingText)
};

}
