/*
 * Builds behaviour trees from JSON designs, advances them one Update at a time and checks which
 * steps ran, in which order and with what status. TreeWork and FlagCondition are the steps placed
 * in these trees; they take their results from plain fields and write their callbacks to CallLog.
 * The fixture's Make reads a design, instantiates it and enables the tree, so no step begins until
 * a test calls Update. PopLines also empties the log, so an expected list covers only what
 * happened since the previous one.
 */
#include "engine/tree/BehaviourTree.h"

#include "engine/Headless.h"
#include "engine/template/DesignFile.h"
#include "engine/tree/TreeComposites.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;

/// Runs for the given number of updates.
struct TreeWork final : TreeAction {
    int32_t Updates = 1;
    bool Fails = false;
    void OnBegin() override {
        CallLog::Add(Name() + " begins");
        // Copied at the beginning, so a change of Updates during a run counts only from the next
        // run. With Updates = 2, the first OnUpdate lowers the counter to 1 and returns Running,
        // the second reaches 0 and finishes.
        m_updatesLeft = Updates;
    }
    TreeStatus OnUpdate() override {
        if (--m_updatesLeft > 0) return TreeStatus::Running;
        return Fails ? TreeStatus::Failure : TreeStatus::Success;
    }
    // An aborted step is already Inactive when OnEnd is called, while a finished one still has its
    // result. That is how the log tells the two apart.
    void OnEnd() override { CallLog::Add(Name() + (Status() == TreeStatus::Inactive ? " breaks off" : " ends")); }
    // Logged without a name, so a tree with two TreeWork steps gives two equal lines.
    void OnTreeComplete() override { CallLog::Add("complete"); }
    void OnTreeRestart() override { CallLog::Add("restart"); }
    RECORD(TreeWork)

private:
    int32_t m_updatesLeft = 0;
};
DESCRIBE(TreeWork, Base<TreeAction>, Updates, Fails)

struct FlagCondition final : TreeConditional {
    // The design binds this to a variable of the tree. OnUpdate reads it anew each time, so a
    // changed variable counts from the next check.
    SharedBool::Field Flag;
    void OnBegin() override { CallLog::Add("condition begins"); }
    TreeStatus OnUpdate() override { return Flag.Get() ? TreeStatus::Success : TreeStatus::Failure; }
    RECORD(FlagCondition)
};
DESCRIBE(FlagCondition, Base<TreeConditional>, Flag)

struct BehaviourTreeTest : Headless {
    BehaviourTree& Make(std::string_view design) {
        DesignFile file{.Path = "tree"};
        const auto source = ReadTemplate(design, file);
        // Reports mistakes in the design itself, before they lead to puzzling log lines.
        EXPECT_THAT(file.Errors, ElementsAre());
        BehaviourTree& tree = *Instantiate(*source).Get<BehaviourTree>();
        tree.Enable();
        return tree;
    }
};

TEST_F(BehaviourTreeTest, AChangedConditionAbortsStepsThatDependOnIt) {
    // Both actions need nine updates and the test runs only four, so neither ends by itself: each
    // "breaks off" comes from an abort or from disabling the tree.
    BehaviourTree& tree = Make(R"({ "name": "guard", "components": [ { "type": "BehaviourTree" } ], "children": [
        { "name": "variables", "children": [ { "name": "Enemy", "components": [ { "type": "SharedBool" } ] } ] },
        { "name": "what to do", "components": [ { "type": "Selector" } ], "children": [
            { "name": "fight", "components": [ { "type": "Sequence" } ], "children": [
                { "name": "sees", "components": [
                    { "type": "FlagCondition", "Flag": { "Variable": "@variables/Enemy" } } ] },
                { "name": "attack", "components": [ { "type": "TreeWork", "Updates": 9 } ] } ] },
            { "name": "patrol", "components": [ { "type": "TreeWork", "Updates": 9 } ] } ] } ] })");
    // Refers to the value inside the variable, so the assignments below reach the tree directly,
    // and the effect of RestoreVariables can be read here too.
    bool& seesEnemy = tree.Variable<SharedBool>("Enemy")->Value;
    tree.Update();
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("condition begins", "patrol begins"))
        << "the second update checks the condition again, but doesn't restart it";
    seesEnemy = true;
    tree.Update();
    // The running step is ended before the condition and the new branch begin.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("patrol breaks off", "condition begins", "attack begins"));
    seesEnemy = false;
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("attack breaks off", "condition begins", "patrol begins"));
    tree.Disable();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("patrol breaks off", "complete", "complete"))
        << "both attack and patrol are told that the tree is complete";
    // The selector, the sequence, the condition and two actions. The variable isn't a task.
    EXPECT_EQ(tree.Tasks().size(), 5);
    // The value is already false here, so it must be changed for RestoreVariables to have
    // something to undo.
    seesEnemy = true;
    tree.RestoreVariables();
    EXPECT_FALSE(seesEnemy);
}

TEST_F(BehaviourTreeTest, RestartsWithTheUpdateAfterItsEnd) {
    BehaviourTree& tree = Make(R"({ "name": "guard", "components": [ { "type": "BehaviourTree" } ], "children": [
        { "name": "variables", "children": [ { "name": "Enemy", "components": [ { "type": "SharedBool" } ] } ] },
        { "name": "look", "components": [ { "type": "TreeWork" } ] } ] })");
    tree.Disable();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("complete")) << "the tree was disabled before its first update";
    EXPECT_EQ(tree.Tasks().size(), 1) << "the tree is loaded";
    tree.Enable();
    tree.Variable<SharedBool>("Enemy")->Value = true;
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("look begins", "look ends", "complete"));
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("restart", "look begins", "look ends", "complete"));
    // A restart keeps the values of variables; it doesn't restore them as RestoreVariables does.
    EXPECT_TRUE(tree.Variable<SharedBool>("Enemy")->Value);
    // The second run has already ended, so without Repeats the next update has nothing to begin.
    tree.Repeats = false;
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
}

TEST_F(BehaviourTreeTest, LongStepsAreRepeatedWithoutAPause) {
    BehaviourTree& tree = Make(R"({ "name": "guard", "components": [ { "type": "BehaviourTree" } ], "children": [
        { "name": "again", "components": [ { "type": "Repeater" } ], "children": [
            { "name": "walk", "components": [ { "type": "TreeWork", "Updates": 2 } ] } ] } ] })");
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("walk begins"));
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("walk ends", "walk begins"));
    // The current run has copied the old value 2 and has one update left. The next update ends it,
    // then begins a run with the new value 1, which ends at once. A third run would have to wait
    // for another update.
    tree.FindTasks<TreeWork>()[0]->Updates = 1;
    tree.Update();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("walk ends", "walk begins", "walk ends"))
        << "only one repetition per update";
}

TEST_F(BehaviourTreeTest, CompositesAndDecoratorsDecide) {
    // Each text is inserted after `"type": ` in the design below. WORK and FAILS are replaced with actions.
    const std::pair<const char*, TreeStatus> cases[] = {
        {R"("Sequence" } ], "children": [ WORK, FAILS, WORK ])", TreeStatus::Failure},
        {R"("Selector" } ], "children": [ FAILS, WORK ])", TreeStatus::Success},
        {R"("Parallel" } ], "children": [ WORK, FAILS ])", TreeStatus::Failure},
        {R"("Parallel" } ], "children": [ WORK, WORK ])", TreeStatus::Success},
        {R"("Inverter" } ], "children": [ WORK ])", TreeStatus::Failure},
        {R"("AlwaysSuccess" } ], "children": [ FAILS ])", TreeStatus::Success},
        {R"("AlwaysFailure" } ], "children": [ WORK ])", TreeStatus::Failure},
        // A repeater that ends on a failure was successful.
        {R"("Repeater", "EndsOnFailure": true } ], "children": [ FAILS ])", TreeStatus::Success},
        {R"("Repeater", "Count": 2 } ], "children": [ WORK ])", TreeStatus::Running},
    };
    for (const auto& [design, status] : cases) {
        std::string text =
            R"({ "name": "tree", "components": [ { "type": "BehaviourTree", "Repeats": false }, { "type": )";
        // The text so far stops inside the second component, right after its type key. Each case
        // closes that component and the list and adds the children; the brace appended for Make
        // closes the root object.
        text += design;
        const auto replaceWord = [&](const std::string& word, const char* object) {
            // Searches from the start until the word is gone. This ends because the inserted
            // objects contain "TreeWork" and "Fails", but not the words in capitals.
            for (size_t at; (at = text.find(word)) != text.npos;) text.replace(at, word.size(), object);
        };
        replaceWord("WORK", R"({ "name": "a", "components": [ { "type": "TreeWork" } ] })");
        replaceWord("FAILS", R"({ "name": "b", "components": [ { "type": "TreeWork", "Fails": true } ] })");
        BehaviourTree& tree = Make(text + " }");
        // One update is enough for a result, as the actions finish in the update in which they
        // begin. Only the repeater with a count of 2 is still Running, with one repetition done.
        tree.Update();
        EXPECT_EQ(tree.Status(), status) << design;
    }
}

}
}
