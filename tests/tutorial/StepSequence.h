/*
 * Builds the JSON of tutorial steps and plays the screen made from them. Steps get consecutive
 * numbers as names, and refer to each other by these numbers to say when they start or end. The
 * text fits the `steps` argument of AddScreen. Once that screen is the current one, PlayAllSteps
 * advances the game, responds to steps that need input and checks that none is left open.
 */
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
        // In an empty sequence, this adds step 0, which hides once step 1 is hidden, step 1, which
        // starts its 0.15 seconds when 0 is shown, and step 2, which waits until 0 is hidden. Step
        // 0 needs the name of step 1 in advance, so no other step may be added between them.
        const std::string after = m_last, briefStep = NextName(), waitingStep = std::to_string(m_count + 1);
        AddStep(type,
                fields + R"(, "m_hideAfterTutorialSettings": { "m_action": "@)" + waitingStep +
                    R"(", "m_state": "Hidden" })",
                after);
        AddStep("WaitTimeTutorialAction", R"("m_waitTime": 0.15)", briefStep, "Shown");
        return AddStep("WaitTutorialActionsHiddenTutorialAction", R"("m_tutorialActions": ["@)" + briefStep + "\"]",
                       m_last);
    }
    /// Adds several steps that wait for something, and then the step `cause`, which makes it happen.
    StepSequence& ThenWaitFor(const std::vector<Step>& waits, const std::string& cause,
                              const std::string& causeFields = "") {
        // With two waits in an empty sequence, steps 0 and 1 start together, the cause is step 2
        // and starts when 1 is shown, and step 3 waits until 0, 1 and 2 are hidden. The waits come
        // first so that they can notice what the cause does.
        const std::string after = m_last;
        std::string waitingSteps;
        for (const Step& wait : waits) {
            AddStep(wait.Type, wait.Fields, after);
            waitingSteps += "\"@" + m_last + "\", ";
        }
        const std::string lastWaitingStep = m_last;
        AddStep(cause, causeFields, lastWaitingStep, "Shown");
        return AddStep("WaitTutorialActionsHiddenTutorialAction",
                       R"("m_tutorialActions": [)" + waitingSteps + "\"@" + m_last + "\"]", lastWaitingStep, "Shown");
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
        // `after` may refer to m_last itself, so this text must be complete before m_last changes.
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
inline void PlayAllSteps(LessonTest& test, const StepResponses& responses = {}) {
    const auto screen = LessonTest::GetTutorialManager().CurrentScreen();
    struct OpenStep {
        engine::Handle<TutorialAction> Step;
        bool HasBegun = false;
    };
    // Shared, since steps may still report after a failure.
    const auto openSteps = std::make_shared<std::map<std::string, OpenStep>>();
    for (const auto& step : screen->GetObject().GetAllInChildren<TutorialAction>(engine::Inactive::Included)) {
        // A key looks like "3 WaitTimeTutorialAction". The part after the first space selects the
        // response, so names of steps must not contain spaces.
        const std::string name = step->Name() + " " + step.ClassName();
        openSteps->insert({name, {step}});
        step->EventFinished += [openSteps, name](TutorialAction&) { openSteps->erase(name); };
    }
    // 4000 steps of 0.03 seconds are 120 seconds of game time, not counting what the responses
    // play.
    for (int timeout = 4000; screen && timeout > 0; --timeout) {
        test.Step(0.03);
        // Loops over a copy, since a response can advance the game, and steps that finish
        // meanwhile are erased from the shared map.
        for (auto& [name, openStep] : std::map(*openSteps)) {
            const auto response = responses.find(name.substr(name.find(' ') + 1));
            if (response == responses.end() || !openStep.Step || !openStep.Step->IsShown()) continue;
            // Marked in the shared map, because the copy is discarded after each round.
            if (!std::exchange((*openSteps)[name].HasBegun, true)) response->second(*openStep.Step);
        }
    }
    std::string unfinishedSteps;
    for (const auto& [name, openStep] : *openSteps)
        unfinishedSteps += name + (openStep.Step && openStep.Step->IsShown() ? " (shown)\n" : "\n");
    EXPECT_EQ(unfinishedSteps, "");
    EXPECT_TRUE(LessonTest::GetTutorialManager().IsAnyScreenFinished);
}
