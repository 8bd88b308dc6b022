#pragma once

#include "base/Enum.h"
#include "engine/scene/SceneObject.h"

/// What a list or half-screen has to show.
ENUM(PieceState, int32_t, Ready, Loading, Empty, Locked, Failed)

/// Shows what belongs to its state, and hides the rest: the children "ready", "loading", "empty", "locked" and
/// "failed", as many of them as there are. A wait that is over soon isn't shown.
///
///     m_friends->Show(PieceState::Loading);
///     m_friends->Show(PieceState::Failed, StringExt::Translate("friends_failed"), reason);
class PieceStates final : public engine::Component {
public:
    PieceState State() const noexcept { return m_state; }
    void Show(PieceState state);
    /// Shows a state with these words in place of the template's.
    void Show(PieceState state, const std::string& text, const std::string& note = "");
    /// None when the template has left it out.
    engine::Handle<engine::SceneObject> PartOf(PieceState state) const;
    RECORD(PieceStates)

private:
    void OnCreated() override { Show(m_state); }
    void OnFrame() override;
    void SwitchTo(PieceState state) const;

    PieceState m_state = PieceState::Ready;
    float m_delay = 0; // until the player sees that something is being loaded
};
