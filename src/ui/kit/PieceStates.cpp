#include "ui/kit/PieceStates.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "engine/routine/Time.h"
#include "engine/ui/Label.h"

DESCRIBE(PieceStates, Base<engine::Component>, m_state)

engine::Handle<engine::SceneObject> PieceStates::PartOf(PieceState state) const {
    return GetObject().Find(base::ToLower(base::EnumText(state)));
}

void PieceStates::Show(PieceState state) {
    constexpr float LoadingDelay = 0.3f; // short loading times aren't shown
    m_state = state;
    m_delay = state == PieceState::Loading ? LoadingDelay : 0;
    SwitchTo(state);
    if (const auto loading = PartOf(PieceState::Loading); loading && m_delay > 0) loading->SetActive(false);
}

void PieceStates::Show(PieceState state, const std::string& text, const std::string& note) {
    Show(state);
    const auto part = PartOf(state);
    const auto write = [&](const char* label, const std::string& words) {
        if (const auto found = part ? part->Find(label) : nullptr) found->Get<engine::Label>()->SetText(words);
    };
    write("text", text);
    write("note", note);
}

void PieceStates::OnFrame() {
    if (m_delay <= 0) return;
    m_delay -= engine::Time::RealFrameTime();
    if (m_delay <= 0) SwitchTo(m_state);
}

void PieceStates::SwitchTo(PieceState state) const {
    for (const PieceState each : base::EnumValues<PieceState>())
        if (const auto part = PartOf(each)) part->SetActive(each == state);
}
