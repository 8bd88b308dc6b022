#pragma once

#include "tutorial/comics/ComicsItem.h"

/// Something that is shown or played while the item on the same object is in a certain state. During this time,
/// SetProgress is called with values from 0 to 1. The item isn't hidden until all of its behaviours have finished.
///
///     class ComicsItemTurn final : public ComicsBehaviour {
///         void SetProgress(float normTime) override {
///             ComicsBehaviour::SetProgress(normTime);
///             GetObject().SetLocalEulerAngles({0, 0, normTime * 360});
///         }
///         float BehaviourLength() const override { return m_time; }
///         float m_time = 1;
///     };
class ComicsBehaviour : public UIBehaviourBase {
public:
    using UIBehaviourBase::Init;
    /// Subscribes to the item's events.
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
    /// The length, or 1 second if the behaviour has no length.
    float ProgressLength() const;

private:
    void OnDeInit() override { m_itemSubscriptions.Clear(); }
    void OnItemStateChanged(::ComicsItem& item, ComicsItemState state);
    void OnTimeInStateChanged(::ComicsItem& item, float time);
    float GetNormalizedBehaviourTime(float timeInState) const;

    ComicsItemState m_onState = ComicsItemState::Showing;
    float m_startTime = 0; // seconds after the item has entered the state
    engine::Handle<::ComicsItem> m_item;
    bool m_isFinished = false;
    Subscriptions m_itemSubscriptions;
};
