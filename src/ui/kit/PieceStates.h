#pragma once

#include "base/Enum.h"
#include "engine/scene/SceneObject.h"

/// The state of a list or panel.
ENUM(PieceState, int32_t, Ready, Loading, Empty, Locked, Failed)

/// Shows the child object for its state and hides the others: "ready", "loading", "empty", "locked" and "failed", all
/// of them optional. Short loading times aren't shown.
///
///     m_friends->Show(PieceState::Loading);
///     m_friends->Show(PieceState::Failed, StringExt::Translate("friends_failed"), reason);
class PieceStates final : public engine::Component {
public:
    PieceState State() const noexcept { return m_state; }
    void Show(PieceState state);
    /// Shows a state with these texts instead of those in the template.
    void Show(PieceState state, const std::string& text, const std::string& note = "");
    /// Returns the child object for this state, or null if the template has none.
    engine::Handle<engine::SceneObject> PartOf(PieceState state) const;
    RECORD(PieceStates)

private:
    void OnCreated() override { Show(m_state); }
    void OnFrame() override;
    void SwitchTo(PieceState state) const;

    PieceState m_state = PieceState::Ready;
    float m_delay = 0; // the time until the loading state is shown
};
