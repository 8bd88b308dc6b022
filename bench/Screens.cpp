/*
 * Times the user interface in a headless application: opening a panel with animated buttons,
 * running its frames, and filling, clearing and scrolling a list. The screens are written as text,
 * which becomes a template and then live objects. Buttons and Rows each own the application that
 * their objects need, so they must be made before anything is instantiated and must outlast its
 * use. Panels go through Init, Show, Tick and DeInit in this order.
 */
#include "engine/app/Application.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/template/DesignFile.h"
#include "engine/template/Instantiate.h"
#include "ui/feedback/PressFeedback.h"
#include "ui/lists/UIScrollList.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

#include <benchmark/benchmark.h>

namespace {

engine::SceneObject& Make(const std::string& design) {
    engine::DesignFile file;
    return engine::Instantiate(*engine::ReadTemplate(design, file));
}

/// A panel with animated buttons. `count` is the number of animations: each button has two.
struct Buttons {
    // Makes half as many buttons as animations: 100 gives 50. An odd count is rounded down.
    explicit Buttons(int64_t count) {
        std::string children;
        for (int64_t i = 0; i < count / 2; ++i)
            children += R"({ "name": "button", "components": [ { "type": "BoxCollider2D" }, { "type": "Control" },
                { "type": "SpriteRenderer" }, { "type": "UITweenBehaviour" }, { "type": "UIHoverBehaviour" } ] },)";
        Source = R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [)" + children + "] }";
    }
    engine::Application App{{.IsHeadless = true}};
    std::string Source;
};

void PanelOpens(benchmark::State& state) {
    Buttons buttons(state.range(0));
    engine::DesignFile file;
    const auto source = engine::ReadTemplate(buttons.Source, file);
    // Instantiation, Init, Show and the first Tick are timed. The template is read once before the
    // loop, and removal is paused, so that each iteration starts without the previous panel.
    for (auto _ : state) {
        Panel& panel = *engine::Instantiate(*source).Get<Panel>();
        panel.Init(nullptr);
        panel.Show();
        panel.Tick();
        state.PauseTiming();
        panel.DeInit();
        engine::DestroyNow(panel.GetObject());
        buttons.App.Step(0.02);
        state.ResumeTiming();
    }
}
BENCHMARK(PanelOpens)->Arg(100);

void PanelFrame(benchmark::State& state) {
    Buttons buttons(state.range(0));
    Panel& panel = *Make(buttons.Source).Get<Panel>();
    panel.Init(nullptr);
    panel.Show();
    for (auto _ : state) panel.Tick();
    panel.DeInit();
}
BENCHMARK(PanelFrame)->Arg(100);

/// A list of rows with a picture each; four rows are visible.
struct Rows {
    Rows() {
        Row->Get<engine::SpriteRenderer>()->Sprite = engine::Sprite::White(); // a renderer without a sprite has no size
        Screen.Init(nullptr);
        Screen.Show();
    }
    // Runs before any member is destroyed, so the application still exists while the panel shuts
    // down.
    ~Rows() { Screen.DeInit(); }
    void Fill(int64_t count) {
        List.AddItems<UIScrollListItem>(*Row, int32_t(count), [](UIScrollListItem&) {});
        Frame();
    }
    void Frame() {
        App.Step(0.02);
        Screen.Tick();
    }
    // Members are initialised in this order, and it matters: the application before the objects,
    // File before the template that is read with it, and Root before the references into it.
    engine::Application App{{.IsHeadless = true}};
    engine::SceneObject& Root = Make(R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [
        { "name": "list", "components": [ { "type": "Control" }, { "type": "BoxCollider2D", "Size": [4, 4] },
            { "type": "UIScrollList", "m_contentContainer": "@list/content", "m_visibleAreaLength": 4 } ],
          "children": [ { "name": "content" } ] } ] })");
    engine::DesignFile File;
    const base::Ref<engine::SceneObject> Row = engine::ReadTemplate(
        R"({ "name": "row", "components": [ { "type": "SpriteRenderer", "Size": [2, 1] }, { "type": "Control" },
            { "type": "UIScrollListItem" } ] })",
        File);
    Panel& Screen = *Root.Get<Panel>();
    UIScrollList& List = *Root.GetInChildren<UIScrollList>();
};

void ListFills(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto rows = std::make_unique<Rows>();
        state.ResumeTiming();
        rows->Fill(state.range(0));
        state.PauseTiming();
        rows.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(ListFills)->Arg(100)->Arg(10000);

void ListClears(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto rows = std::make_unique<Rows>();
        rows->Fill(state.range(0));
        state.ResumeTiming();
        // No frame follows within the timing, so any work left to a later frame isn't counted.
        rows->List.Clear();
        state.PauseTiming();
        rows.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(ListClears)->Arg(100)->Arg(10000);

void ListScrolls(benchmark::State& state) {
    Rows rows;
    rows.Fill(state.range(0));
    float value = 0;
    for (auto _ : state) {
        // Climbs in steps of 0.001 to about 0.9 and then jumps back to 0, so roughly one scroll in
        // 900 is a long one.
        value = value < 0.9f ? value + 0.001f : 0;
        rows.List.SetValue(value);
        rows.Frame();
    }
}
BENCHMARK(ListScrolls)->Arg(100)->Arg(10000);

}
