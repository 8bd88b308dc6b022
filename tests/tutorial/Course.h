/*
 * Writes tutorial screens for tests as JSON text and plays them. Course appends one entry per
 * step, each starting when an earlier one is hidden or shown, so the order of calls makes the
 * chain. PlayToTheEnd then drives the current screen, answers steps that want input and reports
 * those left over.
 */
#pragma once

#include "tutorial/Lesson.h"

/// A sequence of tutorial steps.
struct Course {
    struct Step {
        std::string Type, Fields;
    };
    /// Adds a step that ends by itself.
    Course& Then(const std::string& type, const std::string& fields = "") { return Add(type, fields, m_last); }
    /// Adds a step that is ended after a moment.
    Course& Hold(const std::string& type, const std::string& fields = "") {
        // With m_count at 3, step 3 hides when step 4 has ended. Step 4 starts once 3 is shown and
        // lasts 0.15, and step 5 waits until 3 is really hidden.
        const std::string after = m_last, held = NextName();
        Add(type,
            fields + R"(, "m_hideAfterTutorialSettings": { "m_action": "@)" + std::to_string(m_count + 1) +
                R"(", "m_state": "Hidden" })",
            after);
        Add("WaitTimeTutorialAction", R"("m_waitTime": 0.15)", held, "Shown");
        return Add("WaitTutorialActionsHiddenTutorialAction", R"("m_tutorialActions": ["@)" + held + "\"]", m_last);
    }
    /// The steps in `waits` wait for the effect of the step `cause`.
    Course& Until(const std::vector<Step>& waits, const std::string& cause, const std::string& causeFields = "") {
        const std::string after = m_last;
        std::string all;
        for (const Step& wait : waits) {
            Add(wait.Type, wait.Fields, after);
            all += "\"@" + m_last + "\", ";
        }
        // The cause starts only when the last wait is shown, so its effect can't come too early.
        // After step 2, waits 3 and 4 start together, 5 is the cause, and 6 ends when all three
        // are hidden.
        const std::string waiting = m_last;
        Add(cause, causeFields, waiting, "Shown");
        return Add("WaitTutorialActionsHiddenTutorialAction",
                   R"("m_tutorialActions": [)" + all + "\"@" + m_last + "\"]", waiting, "Shown");
    }
    Course& Until(const std::string& type, const std::string& fields, const std::string& cause,
                  const std::string& causeFields = "") {
        return Until({{type, fields}}, cause, causeFields);
    }
    /// Returns the name of the latest step.
    const std::string& Last() const { return m_last; }
    std::string Text;

private:
    std::string NextName() const { return std::to_string(m_count); }
    Course& Add(const std::string& type, const std::string& fields, const std::string& after,
                const std::string& state = "Hidden") {
        // `after` is often m_last itself, passed by reference, so this must be built before m_last
        // changes below. The first step has no predecessor and starts freely.
        const std::string start = after.empty() ? ""
                                                : R"(, "m_showAfterTutorialSettings": { "m_action": "@)" + after +
                                                      R"(", "m_state": ")" + state + "\" }";
        m_last = NextName();
        m_count++;
        // Hold may pass fields that already begin with a comma, and a second one would spoil the
        // JSON.
        const std::string own = fields.empty() || fields.starts_with(',') ? fields : ", " + fields;
        Text += R"({ "name": ")" + m_last + R"(", "components": [{ "type": ")" + type + "\"" + start + own + " }] },\n";
        return *this;
    }
    int m_count = 0;
    std::string m_last;
};

/// The player's reaction to each type of step that waits for input.
using Answers = std::map<std::string, std::function<void(TutorialAction& step)>>;

/// Plays the current screen to its end, and reports the steps that didn't finish.
inline void PlayToTheEnd(LessonTest& test, const Answers& answers = {}) {
    const auto screen = LessonTest::Tutorial().CurrentScreen();
    struct Waiting {
        engine::Handle<TutorialAction> Step;
        bool HasBegun = false;
    };
    const auto open = std::make_shared<std::map<std::string, Waiting>>(); // steps may still report after a failure
    for (const auto& step : screen->GetObject().GetAllBelow<TutorialAction>(engine::Inactive::Included)) {
        // The class is cut out again after the first space, so step names must not contain one.
        const std::string name = step->Name() + " " + step.ClassName();
        open->insert({name, {step}});
        step->EventFinished += [open, name](TutorialAction&) { open->erase(name); };
    }
    // At most 4000 steps of 0.03, which make 120 in all.
    for (int patience = 4000; screen && patience > 0; --patience) {
        test.Step(0.03);
        // Goes through a copy, as an answer may finish steps and so erase them from the map.
        for (auto& [name, waiting] : std::map(*open)) {
            const auto answer = answers.find(name.substr(name.find(' ') + 1));
            if (answer == answers.end() || !waiting.Step || !waiting.Step->IsShown()) continue;
            // Noted in the shared map, not in the copy, so each step is answered once however long
            // it stays shown.
            if (!std::exchange((*open)[name].HasBegun, true)) answer->second(*waiting.Step);
        }
    }
    std::string left;
    for (const auto& [name, waiting] : *open)
        left += name + (waiting.Step && waiting.Step->IsShown() ? " (shown)\n" : "\n");
    EXPECT_EQ(left, "");
    EXPECT_TRUE(LessonTest::Tutorial().IsAnyScreenFinished);
}
