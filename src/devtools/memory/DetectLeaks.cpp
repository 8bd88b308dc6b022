/*
 * Draws one button for each group of assets and writes a list of the group when it is tapped.
 * DumpObjects picks the loaded assets of the class, Dump sorts them and builds the text with a
 * total, and SaveDump writes it to a log file. Visibility is tied to whether the component is on.
 */
#include "devtools/memory/DetectLeaks.h"

#include "base/Describe.h"
#include "base/File.h"
#include "devtools/menus/DebugMenu.h"
#include "engine/assets/Texture.h"
#include "engine/audio/AudioClip.h"
#include "engine/device/Folders.h"
#include "engine/device/Screen.h"
#include "engine/render/Mesh.h"
#include "logging/Debug.h"
#include "logging/FileUtils.h"

DESCRIBE(DetectLeaks, Base<engine::Component>, m_visible, m_orderBySize)

void DetectLeaks::OnStarted() {
    engine::DevGui::Current().Add(*this);
    // Applies the stored setting, so that the component's state matches m_visible from the start.
    SetVisible(m_visible);
}

void DetectLeaks::SetVisible(bool isVisible) {
    m_visible = isVisible;
    SetOn(isVisible);
}

void DetectLeaks::OnGui(engine::DevGui& gui) {
    struct Row {
        const char* Name;
        void (*Dump)(bool withDebugLog, bool orderBySize);
    };
    // A new button needs only a row here. "All" asks for the base class, so it includes the assets
    // of the other rows.
    static constexpr Row Rows[] = {{"Textures", &DumpObjects<engine::Texture>},
                                   {"Meshes", &DumpObjects<engine::Mesh>},
                                   {"Sounds", &DumpObjects<engine::AudioClip>},
                                   {"All", &DumpObjects<engine::Asset>}};
    const auto rect = BX::Core::Engine::OnGUIUtils::ConvertToScreenRect({0.65f, 0, 0.3f, 1});
    const auto area = gui.Area(rect);
    const Vector2f size{rect.Width, 0.07f * engine::Screen::Current().Size().Y};
    if (gui.Button(m_orderBySize ? "By size" : "By name", size)) m_orderBySize = !m_orderBySize;
    for (const Row& row : Rows)
        if (gui.Button(row.Name, size)) row.Dump(/*withDebugLog*/ true, m_orderBySize);
}

// Takes its own vector, since it sorts it. The caller must keep the assets alive until it returns.
void DetectLeaks::Dump(const std::string& type, std::vector<const engine::Asset*> assets, bool withDebugLog,
                       bool orderBySize) {
    // Equal sizes are sorted by name, which makes two dumps easier to compare: b with 300, a with
    // 300 and c with 500 become c, a, b.
    std::ranges::stable_sort(assets, [&](const engine::Asset* a, const engine::Asset* b) {
        return orderBySize && a->MemorySize() != b->MemorySize() ? a->MemorySize() > b->MemorySize()
                                                                 : a->Name() < b->Name();
    });
    const auto number = [](size_t size) { return base::ToText(int64_t(size), "N0"); };
    std::string text = base::Format("{0} ({1}):\n", type, assets.size());
    size_t sum = 0;
    for (const engine::Asset* asset : assets) {
        sum += asset->MemorySize();
        text += (asset->Name().empty() ? "no_name" : asset->Name()) + " - " + number(asset->MemorySize()) + "\n";
    }
    text += base::Format("{0}. Count: {1}. Size: {2}\n", type, assets.size(), number(sum));
    if (withDebugLog) Debug::LogWarning(text);
    // Keeps the part after the last dot, so "engine.Texture" gives "DumpTexture". Without a dot,
    // npos + 1 wraps to 0 and the whole name is kept.
    SaveDump(text, "Dump" + type.substr(type.rfind('.') + 1));
}

void DetectLeaks::SaveDump(const std::string& dump, const std::string& fileName) {
    using BX::Core::Utils::FileUtils;
    base::WriteFile(FileUtils::CreateLogfilePath(engine::Folders::PersistentData, fileName), base::AsBytes(dump));
}
