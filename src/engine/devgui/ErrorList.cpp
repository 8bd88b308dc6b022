/*
 * Keeps the first lines of recent error messages from the engine log and draws them as a strip
 * along the bottom of the screen. OnLog fills the queue that Draw reads, and one mutex guards
 * both, so logging and drawing can happen on different threads.
 */
#include "engine/devgui/ErrorList.h"

#include "engine/devgui/DevGui.h"
#include "engine/device/Screen.h"

namespace engine {

static constexpr size_t MaxErrors = 8;

base::Ref<ErrorList> ErrorList::Open() {
    const auto list = base::Make<ErrorList>();
    list->m_subscriptions.Add(IEngineLog::EventMessageReceived, OwningMethod<&ErrorList::OnLog>(list));
    return list;
}
void ErrorList::Close() { m_subscriptions.Clear(); }

void ErrorList::OnLog(const std::string& message, const std::string&, LogType type) {
    if (type != LogType::Error && type != LogType::Assert && type != LogType::Exception) return;
    const std::lock_guard guard(m_mutex);
    // Without a line break, find returns npos and substr keeps the whole message.
    m_errors.push_back(message.substr(0, message.find('\n')));
    if (m_errors.size() > MaxErrors) m_errors.pop_front();
}

void ErrorList::Draw(DevGui& gui) const {
    constexpr float LineHeight = 20;
    const Vector2i screen = Screen::Current().Size();
    // Eight lines of 20 make a strip 160 high, which starts at 920 on a screen 1080 high.
    const DevGui::Rectangle rectangle{0, float(screen.Y) - MaxErrors * LineHeight, float(screen.X),
                                      MaxErrors * LineHeight};
    gui.Look = {.Background = {0, 0, 0, 0.5f}, .Text = {1, 0.5f, 0.4f, 1}, .Depth = 200};
    gui.Box(rectangle);
    const auto area = gui.Area(rectangle);
    const std::lock_guard guard(m_mutex);
    for (const std::string& error : m_errors) gui.Label(error, {rectangle.Width, LineHeight});
}

}
