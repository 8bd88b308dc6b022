#pragma once

#include "tutorial/LessonTest.h"

/// A sequence of tutorial steps.
struct StepSequence {
    struct Step {
        std::string Type, Fields;
    };
    /// Adds a step that ends by itself.
    StepSequence& Then(const std::string& type, const std::string& fields = "") {
        return AddStep(type, fields, m_last);
    }
    /// Adds a step that is ended after a moment.
    StepSequence& ThenBriefly(const std::string& type, const std::string& fields = "") {
        const std::string after = m_last, held = NextName();
        AddStep(type,
                fields + R"(, "m_hideAfterTutorialSettings": { "m_action": "@)" + std::to_string(m_count + 1) +
                    R"(", "m_state": "Hidden" })",
                after);
        AddStep("WaitTimeTutorialAction", R"("m_waitTime": 0.15)", held, "Shown");
        return AddStep("WaitTutorialActionsHiddenTutorialAction", R"("m_tutorialActions": ["@)" + held + "\"]", m_last);
    }
    /// The steps in `waits` wait for the effect of the step `cause`.
    StepSequence& ThenWaitFor(const std::vector<Step>& waits, const std::string& cause,
                              const std::string& causeFields = "") {
        const std::string after = m_last;
        std::string all;
        for (const Step& wait : waits) {
            AddStep(wait.Type, wait.Fields, after);
            all += "\"@" + m_last + "\", ";
        }
        const std::string waiting = m_last;
        AddStep(cause, causeFields, waiting, "Shown");
        return AddStep("WaitTutorialActionsHiddenTutorialAction",
                       R"("m_tutorialActions": [)" + all + "\"@" + m_last + "\"]", waiting, "Shown");
    }
    StepSequence& ThenWaitFor(const std::string& type, const std::string& fields, const std::string& cause,
                              const std::string& causeFields = "") {
        return ThenWaitFor({{type, fields}}, cause, causeFields);
    }
    /// Returns the name of the latest step.
    const std::string& GetLastName() const { return m_last; }
    std::string Text;

private:
    std::string NextName() const { return std::to_string(m_count); }
    StepSequence& AddStep(const std::string& type, const std::string& fields, const std::string& after,
                          const std::string& state = "Hidden") {
        const std::string start = after.empty() ? ""
                                                : R"(, "m_showAfterTutorialSettings": { "m_action": "@)" + after +
                                                      R"(", "m_state": ")" + state + "\" }";
        m_last = NextName();
        m_count++;
        const std::string ownFields = fields.empty() || fields.starts_with(',') ? fields : ", " + fields;
        Text += R"({ "name": ")" + m_last + R"(", "components": [{ "type": ")" + type + "\"" + start + ownFields +
                " }] },\n";
        return *this;
    }
    int m_count = 0;
    std::string m_last;
};

/// The player's reaction to each type of step that waits for input.
using StepResponses = std::map<std::string, std::function<void(TutorialAction& step)>>;

/// Plays the current screen to its end, and reports the steps that didn't finish.
inline void PlayAllSteps(LessonTest& test, const StepResponses& answers = {}) {
    const auto screen = LessonTest::GetTutorialManager().CurrentScreen();
    struct OpenStep {
        engine::Handle<TutorialAction> Step;
        bool HasBegun = false;
    };
    const auto open = std::make_shared<std::map<std::string, OpenStep>>(); // steps may still report after a failure
    for (const auto& step : screen->GetObject().GetAllInChildren<TutorialAction>(engine::Inactive::Included)) {
        const std::string name = step->Name() + " " + step.ClassName();
        open->insert({name, {step}});
        step->EventFinished += [open, name](TutorialAction&) { open->erase(name); };
    }
    for (int timeout = 4000; screen && timeout > 0; --timeout) {
        test.Step(0.03);
        for (auto& [name, waiting] : std::map(*open)) {
            const auto answer = answers.find(name.substr(name.find(' ') + 1));
            if (answer == answers.end() || !waiting.Step || !waiting.Step->IsShown()) continue;
            if (!std::exchange((*open)[name].HasBegun, true)) answer->second(*waiting.Step);
        }
    }
    std::string left;
    for (const auto& [name, waiting] : *open)
        left += name + (waiting.Step && waiting.Step->IsShown() ? " (shown)\n" : "\n");
    EXPECT_EQ(left, "");
    EXPECT_TRUE(LessonTest::GetTutorialManager().IsAnyScreenFinished);
}
