#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Curve.h"
#include "engine/ui/Rectangle.h"
#include "screens/popups/CompleteProcessNavigation.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// Returns the text of a type of pop-up, with placeholders such as {0}.
std::string GetCompleteProcessPopup(CompleteProcessPopupType type);
std::string GetCompleteProcessPopupTitle(CompleteProcessPopupType type);

ENUM(CompleteProcessPopupImageType, int32_t, None, Alert = 11, Cards, Dices, Chest, Dislike, Like)

/// The appearance and duration of a type of pop-up.
struct CompleteProcessPopupSettings {
    CompleteProcessPopupType Type{};
    CompleteProcessMoveType MoveType{};
    CompleteProcessPopupImageType Image{};
    base::Ref<engine::SceneObject> Prototype; ///< a template with one of the classes below
    float LifeTime = 3;                       ///< in seconds, like the other times
    float WaitRePositionTime = 0.35f;         ///< from the end of LifeTime until the pop-ups below move up
    float FadeOutTime = 0.5f;                 ///< from then until the pop-up is removed
    SoundItem Sound;
    /// True if the pop-up isn't urgent: it waits while a screen or board covers the village, because it would hide
    /// their buttons.
    bool HasTime = false;
    RECORD(CompleteProcessPopupSettings)
};

/// Shows for a few seconds that something has been completed or received. A click opens the related screen.
/// CompleteProcessPopupContainer updates its state.
class CompleteProcessPopup : public UIBehaviourBase {
public:
    /// FadingOut only starts the animation. The pop-ups below move up when OutTime begins.
    INNER_ENUM(State, int32_t, Undefined, FadingIn, Showing, FadingOut, WaitRePosition, OutTime, ReadyToDestroy)

    struct PopupImage {
        CompleteProcessPopupImageType Type{};
        engine::Handle<engine::SceneObject> Image;
        RECORD(PopupImage)
    };

    ActionNative<State> EventChangeCurrentState;

    /// Can also be called for a pop-up that has been used before.
    void SetInfo(const CompleteProcessPopupSettings& settings, const CompleteProcessArgs::Popup& args);
    const CompleteProcessPopupSettings& Settings() const noexcept { return m_settings; }
    const CompleteProcessArgs& Args() const noexcept { return *m_args; }
    State CurrentState() const noexcept { return m_currentState; }
    void SetCurrentState(State state);
    /// Called once per frame. Uses real time, which doesn't depend on the game's speed.
    void Advance();

    /// Returns the height in scene units.
    float GetHeight() const;
    /// Slides to `offset` below the parent. Without a curve, moves there immediately.
    void MoveTo(float offset, const engine::Curve& curve = {});

    // Called by the template's buttons.

    virtual void OnButtonClose() { SetCurrentState(State::FadingOut); }
    void OnMoveButtonClick();
    RECORD(CompleteProcessPopup)

protected:
    /// Called when the player hasn't reacted in time.
    virtual void OnTimeout() { SetCurrentState(State::FadingOut); }
    virtual void SetMessages();
    /// Returns the text of the pop-up's type, with the values of `entry` in its placeholders.
    std::string FormatMessage(const MessageBoardArgs& entry) const;
    void SetTexts(std::string title, std::string text);

private:
    void UpdatePosition();

    engine::Handle<ZRText> m_textTitle, m_text;
    engine::Handle<engine::SceneObject> m_moveClickLabel; // optional
    engine::Handle<engine::Animation> m_animator;
    std::string m_startShow = "appear", m_startHide = "vanish"; // clip names
    BXList<PopupImage> m_popupImages;

    CompleteProcessPopupSettings m_settings;
    CompleteProcessArgs::Popup m_args;
    State m_currentState{};
    /// In seconds since the start of the program. Stays the same when the player closes the pop-up. So
    /// WaitRePositionTime is usually over by then, and the pop-ups below move up immediately.
    double m_lastStateSwitchTime = 0;

    engine::Curve m_positionCurve; // empty while the pop-up doesn't move
    double m_moveStartTime = 0;
    float m_startingPosition = 0, m_targetPosition = 0;
};

/// Ratings that the player received from others. They count as seen once this pop-up is shown.
class CompleteProcessPopupDisLike : public CompleteProcessPopup {
public:
    RECORD(CompleteProcessPopupDisLike)

protected:
    void SetMessages() override;
};

class CompleteProcessPopupLike final : public CompleteProcessPopupDisLike {
public:
    RECORD(CompleteProcessPopupLike)

private:
    void SetMessages() override;

    engine::Handle<ZRText> m_resultText;
};

/// Uses the name of the challenge as the title.
class CompleteProcessPopupChallenge final : public CompleteProcessPopup {
public:
    RECORD(CompleteProcessPopupChallenge)

private:
    void SetMessages() override;
};

/// A friend request.
class CompleteProcessPopupFriend final : public CompleteProcessPopup {
public:
    void Accept();
    void Decline();
    RECORD(CompleteProcessPopupFriend)
};

/// An invitation to a battle group. Closing or ignoring it declines, because the player can't find the invitation
/// anywhere else and the sender is waiting for an answer.
class CompleteProcessPopupBattleGroup final : public CompleteProcessPopup {
public:
    void Accept();
    void OnButtonClose() override;
    RECORD(CompleteProcessPopupBattleGroup)

private:
    void OnTimeout() override { OnButtonClose(); }
};
