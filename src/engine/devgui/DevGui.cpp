#include "engine/devgui/DevGui.h"

#include "engine/devgui/ErrorList.h"
#include "engine/device/Folders.h"
#include "engine/device/Screen.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/render/Drawing.h"
#include "engine/routine/Time.h"
#include "logging/Debug.h"

#include <imgui.h>
#include <imgui_internal.h>
#include <imgui_stdlib.h>

namespace engine {

static ImVec4 ToImGui(const Color& color) { return {color.Red, color.Green, color.Blue, color.Opacity}; }

struct DevGui::State {
    ImGuiContext* Context = nullptr;
    ImFont* Font = nullptr;

    struct Window {
        ImGuiWindow* Shown;
        int32_t Depth;
    };
    std::vector<Window> Windows; // in this frame
    std::string Prefix;          // for window names, different for each tool
    int32_t ItemCount = 0;       // of the current tool
    enum class Line { None, Begun, Continued } Row = Line::None;
    std::vector<Vector2f*> Scrolled; // the scroll positions of the open scroll views, stored by their callers

    std::string Focused, NextFocused;
    std::map<std::string, std::string> Fields; // the texts in the previous frame

    /// A unique item name, since two buttons may have the same text.
    std::string NameOf(const std::string& text) { return text + "##" + std::to_string(ItemCount++); }
    void NextItem() {
        if (Row == Line::Continued) ImGui::SameLine();
        if (Row == Line::Begun) Row = Line::Continued;
    }
};

namespace {
/// Applies the tool's style while this object exists.
struct StyleScope {
    StyleScope(const DevGui::Style& style, ImFont* font) : Font(font) {
        Font->Scale = style.FontSize / Font->FontSize;
        ImGui::PushFont(Font);
        ImGui::PushStyleColor(ImGuiCol_Text, ToImGui(style.Text));
        Color background = style.Background;
        for (const ImGuiCol part : {ImGuiCol_Button, ImGuiCol_ButtonHovered, ImGuiCol_ButtonActive}) {
            ImGui::PushStyleColor(part, ToImGui(background));
            background = background * Color{1.25f, 1.25f, 1.25f, 1};
        }
        ImGui::BeginDisabled(!style.IsEnabled);
    }
    StyleScope(const StyleScope&) = delete;
    ~StyleScope() {
        ImGui::EndDisabled();
        ImGui::PopStyleColor(4);
        Font->Scale = 1;
        ImGui::PopFont();
    }
    ImFont* const Font;
};

/// The game's font, or the library's if the content has none.
ImFont* LoadFont(ImFontAtlas& fonts) {
    constexpr float Size = 24;
    const std::filesystem::path file = Folders::Resources() / "fonts/AlegreyaSans-Medium.ttf";
    ImFont* const font = exists(file)
                             ? fonts.AddFontFromFileTTF(file.c_str(), Size, nullptr, fonts.GetGlyphRangesCyrillic())
                             : fonts.AddFontDefault();
    fonts.Build();
    return font;
}

ImGuiContext* MakeContext() {
    ImGuiContext* const context = ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    // Return is missing, because it would take the focus from the text field.
    constexpr std::pair<ImGuiKey, Key> Keys[] = {
        {ImGuiKey_Tab, Key::Tab},
        {ImGuiKey_LeftArrow, Key::Left},
        {ImGuiKey_RightArrow, Key::Right},
        {ImGuiKey_UpArrow, Key::Up},
        {ImGuiKey_DownArrow, Key::Down},
        {ImGuiKey_PageUp, Key::PageUp},
        {ImGuiKey_Home, Key::Home},
        {ImGuiKey_PageDown, Key::PageDown},
        {ImGuiKey_End, Key::End},
        {ImGuiKey_Delete, Key::Delete},
        {ImGuiKey_Backspace, Key::Backspace},
        {ImGuiKey_Space, Key::Space},
        {ImGuiKey_Escape, Key::Escape},
        {ImGuiKey_A, Key::A},
        {ImGuiKey_C, Key::C},
        {ImGuiKey_V, Key::V},
        {ImGuiKey_X, Key::X},
        {ImGuiKey_Y, Key::Y},
        {ImGuiKey_Z, Key::Z},
    };
    for (const auto& [name, key] : Keys) io.KeyMap[name] = int(key);
    io.SetClipboardTextFn = [](void*, const char* text) { Clipboard::Set(text); };
    io.GetClipboardTextFn = [](void*) {
        static std::string text;
        text = Clipboard::Text();
        return text.c_str();
    };
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowPadding = {0, 0};
    style.WindowMinSize = {1, 1};
    style.WindowBorderSize = 0;
    return context;
}

void HandleInput(ImGuiIO& io) {
    Input& input = Input::Current();
    const Vector2i size = Screen::Current().Size();
    const DevGui::Pointer pointer = DevGui::CurrentPointer();
    io.DisplaySize = {float(std::max(size.X, 1)), float(std::max(size.Y, 1))};
    io.DeltaTime = std::max(Time::RealFrameTime(), 0.0001f);
    io.MousePos = {pointer.Position.X, pointer.Position.Y};
    io.MouseDown[0] = pointer.IsDown;
    io.MouseWheel = input.WheelSteps();
    for (int key = 0; key < 256; ++key) io.KeysDown[key] = input.Keys().IsHeld(Key(key));
    const auto isHeld = [&](Key left, Key right) { return input.Keys().IsHeld(left) || input.Keys().IsHeld(right); };
    io.KeyCtrl = isHeld(Key::LeftControl, Key::RightControl);
    io.KeyShift = isHeld(Key::LeftShift, Key::RightShift);
    io.KeyAlt = isHeld(Key::LeftAlt, Key::RightAlt);
    io.AddInputCharactersUTF8(input.Typed().c_str());
    input.IsTyping |= io.WantTextInput;
}
}

DevGui::DevGui() = default;
DevGui::~DevGui() {
    if (m_errorList) m_errorList->Close();
    if (!m_state) return;
    Drawing::Current().EndGui();
    ImGui::DestroyContext(m_state->Context);
}

/// On a touchscreen, the first finger acts as the mouse.
DevGui::Pointer DevGui::CurrentPointer() {
    const Input& input = Input::Current();
    const auto fromAbove = [](Vector2f position) {
        return Vector2f{position.X, float(Screen::Current().Size().Y) - position.Y};
    };
    if (input.Touches().empty()) return {fromAbove(input.MousePosition()), input.Mouse().IsHeld(MouseButton::Left)};
    return {fromAbove(input.Touches()[0].Position), !input.Touches()[0].HasEnded()};
}

// ---- Frame

/// All tools are components, see Add.
static const Component* ComponentOf(const Handle<IDeveloperTool>& tool) {
    return static_cast<const Component*>(tool ? tool.ControlBlock()->Get() : nullptr);
}
static bool IsToolEnabled(const Handle<IDeveloperTool>& tool) {
    const Component* const component = ComponentOf(tool);
    return component && component->IsActiveAndEnabled();
}

void DevGui::Run() {
    std::erase_if(m_tools, [](const Entry& entry) { return !entry.Tool; });
    for (size_t i = 0; i < m_tools.size(); ++i)
        m_tools[i].IsShown = IsToolEnabled(m_tools[i].Tool) && m_tools[i].Tool->HasGui();
    UpdateErrorList();
    if (!m_errorList && std::ranges::none_of(m_tools, &Entry::IsShown)) return;
    Begin();
    for (const auto& [tool, isShown] : std::vector(m_tools)) {
        if (!isShown || !IsToolEnabled(tool)) continue; // an earlier tool may have disabled it
        Look = {};
        m_state->Prefix = "##" + std::to_string(ComponentOf(tool)->Id()) + ".";
        m_state->ItemCount = 0;
        Show(*tool);
    }
    m_previousFailures = std::exchange(m_failures, {});
    if (m_errorList) m_errorList->Draw(*this);
    End();
}

void DevGui::UpdateErrorList() {
    const bool isWanted = IEngineLog::Current().IsDeveloperConsoleVisible();
    if (isWanted == bool(m_errorList)) return;
    if (m_errorList) m_errorList->Close();
    m_errorList = isWanted ? ErrorList::Open() : nullptr;
}

/// If a tool fails in every frame, the error is only reported once.
void DevGui::Show(IDeveloperTool& tool) {
    try {
        tool.OnGui(*this);
    } catch (...) {
        const std::string message = base::ErrorMessage(std::current_exception());
        m_failures.insert(message);
        if (!m_previousFailures.contains(message))
            Debug::LogError("A developer tool has failed. " + base::ErrorText(std::current_exception()));
    }
}

void DevGui::Begin() {
    if (!m_state) {
        m_state = std::make_unique<State>();
        m_state->Context = MakeContext();
        m_state->Font = LoadFont(*ImGui::GetIO().Fonts);
    }
    Drawing::Current().PrepareGui();
    HandleInput(ImGui::GetIO());
    m_state->Focused = std::exchange(m_state->NextFocused, "");
    m_state->Windows.clear();
    ImGui::NewFrame();
}

void DevGui::End() {
    std::ranges::stable_sort(m_state->Windows, std::ranges::greater(), &State::Window::Depth);
    for (const State::Window& window : m_state->Windows) ImGui::BringWindowToDisplayFront(window.Shown);
    ImGui::Render();
    Drawing::Current().DrawGui(*ImGui::GetDrawData());
}

// ---- Layout

void DevGui::BeginWindow(const Rectangle& rectangle, bool hasBackground) {
    const ImGuiWindowFlags flags = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoNav |
                                   ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoFocusOnAppearing |
                                   (hasBackground ? 0 : ImGuiWindowFlags_NoBackground);
    ImGui::SetNextWindowPos({rectangle.X, rectangle.Y});
    ImGui::SetNextWindowSize({std::max(rectangle.Width, 1.f), std::max(rectangle.Height, 1.f)});
    ImGui::PushStyleColor(ImGuiCol_WindowBg, ToImGui(Look.Background));
    ImGui::Begin((m_state->Prefix + std::to_string(m_state->Windows.size())).c_str(), nullptr, flags);
    ImGui::PopStyleColor();
    m_state->Windows.push_back({ImGui::GetCurrentWindow(), Look.Depth});
}

DevGui::Scope DevGui::Area(const Rectangle& rectangle) {
    BeginWindow(rectangle, /*hasBackground*/ false);
    return {*this, [](DevGui&) { ImGui::End(); }};
}

DevGui::Scope DevGui::Row() {
    m_state->Row = State::Line::Begun;
    return {*this, [](DevGui& gui) { gui.m_state->Row = State::Line::None; }};
}

/// If the caller has changed `position`, the view scrolls there. `position` then follows the player's scrolling.
DevGui::Scope DevGui::ScrollView(Vector2f& position, float barWidth) {
    m_state->NextItem();
    ImGui::PushStyleVar(ImGuiStyleVar_ScrollbarSize, std::max(barWidth, 1.f));
    ImGui::BeginChild(m_state->NameOf("").c_str(), {0, 0}, false, ImGuiWindowFlags_HorizontalScrollbar);
    ImGuiStorage& storage = *ImGui::GetStateStorage();
    const ImGuiID x = ImGui::GetID("x"), y = ImGui::GetID("y");
    if (position.X != storage.GetFloat(x)) ImGui::SetScrollX(position.X);
    if (position.Y != storage.GetFloat(y)) ImGui::SetScrollY(position.Y);
    m_state->Scrolled.push_back(&position);
    return {*this, [](DevGui& gui) {
                Vector2f& scrolled = *gui.m_state->Scrolled.back();
                gui.m_state->Scrolled.pop_back();
                scrolled = {ImGui::GetScrollX(), ImGui::GetScrollY()};
                ImGui::GetStateStorage()->SetFloat(ImGui::GetID("x"), scrolled.X);
                ImGui::GetStateStorage()->SetFloat(ImGui::GetID("y"), scrolled.Y);
                ImGui::EndChild();
                ImGui::PopStyleVar();
            }};
}

// ---- Controls

void DevGui::Box(const Rectangle& rectangle) {
    BeginWindow(rectangle, /*hasBackground*/ true);
    ImGui::End();
}

bool DevGui::ButtonAt(const Rectangle& rectangle, const std::string& text) {
    const Scope area = Area(rectangle);
    return Button(text, {rectangle.Width, rectangle.Height});
}

void DevGui::Label(const std::string& text, Vector2f size) {
    m_state->NextItem();
    const StyleScope style(Look, m_state->Font);
    const ImVec2 corner = ImGui::GetCursorPos();
    ImGui::PushTextWrapPos(size.X > 0 ? corner.x + size.X : 0);
    ImGui::TextUnformatted(text.data(), text.data() + text.size());
    ImGui::PopTextWrapPos();
    if (size.X <= 0 && size.Y <= 0) return;
    const ImVec2 textSize = ImGui::GetItemRectSize();
    ImGui::SetCursorPos(corner);
    ImGui::Dummy({size.X > 0 ? size.X : textSize.x, size.Y > 0 ? size.Y : textSize.y});
}

bool DevGui::Button(const std::string& text, Vector2f size) {
    m_state->NextItem();
    const StyleScope style(Look, m_state->Font);
    return ImGui::Button(m_state->NameOf(text).c_str(), {size.X, size.Y});
}

bool DevGui::TextField(const std::string& name, std::string& text, Vector2f size) {
    m_state->NextItem();
    const StyleScope style(Look, m_state->Font);
    std::string& lastText = m_state->Fields[name];
    // During editing, the library uses its own copy of the text, which has to follow the tool's changes.
    const bool isReplaced = std::exchange(lastText, text) != text && m_state->Focused == name;
    const auto replace = [](ImGuiInputTextCallbackData* copy) {
        copy->DeleteChars(0, copy->BufTextLen);
        copy->InsertChars(0, static_cast<const std::string*>(copy->UserData)->c_str());
        return 0;
    };
    ImGui::SetNextItemWidth(size.X != 0 ? size.X : -1);
    const bool hasChanged = ImGui::InputText(("##" + name).c_str(), &text,
                                             isReplaced ? ImGuiInputTextFlags_CallbackAlways : 0, replace, &lastText);
    if (ImGui::IsItemActive()) m_state->NextFocused = name;
    lastText = text;
    return hasChanged;
}

const std::string& DevGui::FocusedField() const noexcept {
    static const std::string none;
    return m_state ? m_state->Focused : none;
}

}
