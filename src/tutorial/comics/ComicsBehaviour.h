#pragma once

#include "tutorial/comics/ComicsItem.h"

/// Something to be seen or heard while the item on its object is in one state: it goes from 0 to 1 with the item's
/// clock. The item isn't hidden before all of its behaviours have finished.
///
///     class ComicsItemTurn final : public ComicsBehaviour {
///         void SetProgress(float normTime) override {
///             ComicsBehaviour::SetProgress(normTime);
///             GetObject().SetLocalAngles({0, 0, normTime * 360});
///         }
///         float BehaviourLength() const override { return m_time; }
class ComicsBehaviour : public UIBehaviourBase {
public:
    using UIBehaviourBase::Init;
    /// Follows the item from now on.
    virtual void Init(::ComicsItem& item);

    const engine::Handle<::ComicsItem>& ComicsItem() const noexcept { return m_item; }
    ComicsItemState OnState() const noexcept { return m_onState; }
    float StartTime() const noexcept { return m_startTime; }
    bool IsFinished() const noexcept { return m_isFinished; }
    /// In seconds.
    virtual float BehaviourLength() const = 0;
    RECORD(ComicsBehaviour)

protected:
    virtual void SetProgress(float normTime) { m_isFinished = normTime >= 1; }
    /// One that takes no time counts as a second long.
    float LengthOfProgress() const;

private:
    void OnDeInit() override { m_itemSubscriptions.Clear(); }
    void OnItemStateChanged(::ComicsItem& item, ComicsItemState state);
    void OnTimeInStateChanged(::ComicsItem& item, float time);
    float GetNormalizedBehaviourTime(float timeInState) const;

    ComicsItemState m_onState = ComicsItemState::Showing;
    float m_startTime = 0; // seconds after the item has come into that state
    engine::Handle<::ComicsItem> m_item;
    bool m_isFinished = false;
    Subscriptions m_itemSubscriptions;
};
