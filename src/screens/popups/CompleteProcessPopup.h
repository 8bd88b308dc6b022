#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Curve.h"
#include "engine/ui/Rectangle.h"
#include "screens/popups/CompleteProcessWays.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

std::string GetCompleteProcessPopup(CompleteProcessPopupType type);
std::string GetCompleteProcessPopupTitle(CompleteProcessPopupType type);

ENUM(CompleteProcessPopupImageType, int32_t, None, Alert = 11, Cards, Dices, Chest, Dislike, Like)

/// How a type of pop-up looks, and how long it stays.
struct CompleteProcessPopupSettings {
    CompleteProcessPopupType Type{};
    CompleteProcessMoveType MoveType{};
    CompleteProcessPopupImageType Image{};
    base::Ref<engine::SceneObject> Prototype; ///< a template with one of the classes below
    float LifeTime = 3;                       // seconds, as the others
    float WaitRePositionTime = 0.35f;         ///< those below it move up then
    float FadeOutTime = 0.5f;
    SoundItem Sound;
    bool HasTime = false; ///< it waits until no screen or board lies over the village, whose buttons it would cover
    RECORD(CompleteProcessPopupSettings)
};

/// Tells the player for some seconds what has been completed, or has come to him. A click on it leads him there. Its
/// container (CompleteProcessPopupContainer.h) moves it on from state to state.
class CompleteProcessPopup : public UIBehaviourBase {
public:
    INNER_ENUM(State, int32_t, Undefined, FadingIn, Showing, FadingOut, WaitRePosition, OutTime, ReadyToDestroy)

    struct PopupImage {
        CompleteProcessPopupImageType Type{};
        engine::Handle<engine::SceneObject> Image;
        RECORD(PopupImage)
    };

    ActionNative<State> EventChangeCurrentState;

    /// May be called for one that has been used before.
    void SetInfo(const CompleteProcessPopupSettings& settings, const CompleteProcessArgs::Popup& args);
    const CompleteProcessPopupSettings& Settings() const noexcept { return m_settings; }
    const CompleteProcessArgs& Args() const noexcept { return *m_args; }
    State CurrentState() const noexcept { return m_currentState; }
    void SetCurrentState(State state);
    /// Once a frame. Real time counts, whatever the game does with its own.
    void Advance();

    /// The height in units of the scene.
    float GetHeight() const;
    /// Slides to that distance below its parent. Without a curve it is there at once.
    void MoveTo(float offset, const engine::Curve& curve = {});

    // What the template's buttons do.

    virtual void OnButtonClose() { SetCurrentState(State::FadingOut); }
    void OnMoveButtonClick();
    RECORD(CompleteProcessPopup)

protected:
    /// The player has left it alone.
    virtual void OnTimeOver() { SetCurrentState(State::FadingOut); }
    virtual void SetMessages();
    /// The text of its type, filled with that.
    std::string MessageOf(const MessageBoardArgs& entry) const;
    void SetTexts(std::string title, std::string text);

private:
    void Slide();

    engine::Handle<ZRText> m_textTitle, m_text;
    engine::Handle<engine::SceneObject> m_moveClickLabel; // or none
    engine::Handle<engine::Animation> m_animator;
    std::string m_startShow = "appear", m_startHide = "vanish"; // its clips
    BXList<PopupImage> m_popupImages;

    CompleteProcessPopupSettings m_settings;
    CompleteProcessArgs::Popup m_args;
    State m_currentState{};
    double m_lastStateSwitchTime = 0; // since the start; only states that end by themselves count

    engine::Curve m_positionCurve; // empty while it rests
    double m_moveStart = 0;
    float m_startingPosition = 0, m_targetPosition = 0;
};

/// Somebody was content with the player, or wasn't. Who reads it has seen it.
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

/// The title is the name of the challenge.
class CompleteProcessPopupChallenge final : public CompleteProcessPopup {
public:
    RECORD(CompleteProcessPopupChallenge)

private:
    void SetMessages() override;
};

/// Somebody wants to be the player's friend.
class CompleteProcessPopupFriend final : public CompleteProcessPopup {
public:
    void Accept();
    void Decline();
    RECORD(CompleteProcessPopupFriend)
};

/// Somebody calls him into a battle group. To close it is to say no, and so is to leave it alone: he can't find the
/// invitation anywhere else, and the other one waits for an answer.
class CompleteProcessPopupBattleGroup final : public CompleteProcessPopup {
public:
    void Accept();
    void OnButtonClose() override;
    RECORD(CompleteProcessPopupBattleGroup)

private:
    void OnTimeOver() override { OnButtonClose(); }
};
