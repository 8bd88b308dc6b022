#pragma once

#include "engine/animation/Animation.h"
#include "engine/ui/Image.h"
#include "game/data/util/ITimer.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

/// Shows the player's current objective.
class UITaskEdit final : public UIBehaviourBase {
public:
    INNER_ENUM(State, int32_t, Showing, Shown, Hiding, Hidden)

    State CurrentState = State::Hidden;

    void OnInit() override;
    void Tick() override;
    /// With a timer, the text contains {0} for its seconds. An empty key hides the panel.
    void ShowTaskMessage(const std::string& textKey, base::Ref<engine::Sprite> icon, base::Ptr<const ITimer> timer);
    void HideTaskPanel();
    RECORD(UITaskEdit)

private:
    void OnLate() override;
    void SetContentActive(bool isActive);
    void UpdateText();

    engine::Handle<engine::Image> m_icon;
    engine::Handle<ZRText> m_messageText;
    engine::Handle<engine::SceneObject> m_taskPanel;
    engine::Handle<engine::Animation> m_animation;
    std::string m_showAnimName, m_hideAnimName;

    std::string _text;
    base::Ptr<const ITimer> _timer;
};
