/*
 * Fills a scroll view with rows of different types, all children of one object, and removes them
 * again. Long lists are spread over frames by a background task. The cancellation source in
 * m_filling ties that task to the panel's token and lets Clear stop it.
 */
#include "screens/challenges/ChallengeList.h"

#include "app/singletons/EngineAsync.h"
#include "app/singletons/FrameBudget.h"
#include "base/Describe.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/scrollviews/ScrollRectExtensions.h"

DESCRIBE(ChallengeList, Base<UIBehaviourBase>, m_view, m_rows)

static Duskel::Async::Task<> AddRows(int32_t count, std::function<void(int32_t)> add, base::CancellationToken token) {
    FrameBudget budget;
    for (int32_t i = 0; i < count; ++i) {
        add(i);
        if (budget.HasTimeLeft()) continue;
        // The list can be cleared during this wait, so the token is checked before the next row is
        // added. Otherwise a cleared list would keep growing.
        co_await EngineAsync::Update();
        token.ThrowIfCancellationRequested();
        budget = {};
    }
}
void ChallengeList::AddOneByOne(int32_t count, std::function<void(int32_t)> add) {
    m_filling = base::CancellationSource({Panel()->Token()});
    PanelExtentions::ProcessBackgroundTaskAsync(
        *Panel(), [=, token = m_filling.Token()](const auto&) { return AddRows(count, add, token); });
}

void ChallengeList::Remove(UIBehaviourBase& row) {
    engine::SceneObject& object = row.GetObject();
    Panel()->TryRemoveBehavioursImmediate(object);
    engine::DestroyNow(object);
}
void ChallengeList::Clear() {
    std::exchange(m_filling, base::CancellationSource()).Cancel();
    // Each row must be gone at once, because the loop takes child 0 until none is left.
    while (m_rows->ChildCount() > 0) {
        engine::SceneObject& row = m_rows->Child(0);
        Panel()->TryRemoveBehavioursImmediate(row);
        engine::DestroyNow(row);
    }
}

void ChallengeList::ScrollTo(const UIBehaviourBase& row) {
    ScrollRectExtensions::ScrollTo(*m_view, *row.GetObject().Get<engine::Rectangle>(), 1); // vertically
}
