/*
 * Loads the game's balance anew for a test and collects everything wrong with it as lines of text.
 * The constructor starts the list with what loading logged, the helpers add to it, and TearDown
 * fails the test if anything is in it. So a test goes on after a mistake and can report many at
 * once. The manager is shared state, which the destructor frees.
 */
#pragma once

#include "base/Format.h"
#include "base/RecordType.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace ZR_Core {

/// Makes the same lookups in the balance as the game, and reports the file and member of each mistake.
class BalanceContent : public testing::Test {
protected:
    static std::filesystem::path Folder() { return engine::Folders::Content / "balance"; }

    BalanceContent() {
        const Aldermoor::Logging::RecordedLog log;
        Balance.Load(GameSettingsLoader(), Folder());
        for (const auto& event : log.Sink->Events) Mistakes.push_back(event.RenderMessage());
    }
    ~BalanceContent() override { Managers::BalanceManager::FreeInstance(); }
    void TearDown() override { EXPECT_THAT(Mistakes, testing::IsEmpty()); }

    void ExpectThat(bool isRight, const std::string& mistake) {
        if (!isRight) Mistakes.push_back(mistake);
    }
    // The result of FindMember is dereferenced without a check, so the names must be members of
    // the record's own type. They must also be numbers, because UseNumber selects the C++ type by
    // the member's kind. 0 counts as a mistake.
    void ExpectPositive(const std::string& where, const auto& record, std::initializer_list<const char*> members) {
        for (const char* name : members) {
            const base::Member& member = *record.AsRecord().Type.FindMember(name);
            member.Get(&record, [&](const void* value) {
                base::UseNumber(member.Type->Kind, const_cast<void*>(value),
                                [&](auto& number) { ExpectThat(number > 0, where + "." + name + " must be above 0"); });
            });
        }
    }
    /// Makes a lookup that the game will make. A result of null or 0 is a mistake too.
    template <class F> void CheckLookup(const std::string& where, F lookup) {
        // A lookup that returns void passes if it doesn't throw. The exception becomes a mistake
        // here, so the checks after it still run.
        try {
            if constexpr (std::is_void_v<decltype(lookup())>)
                lookup();
            else
                ExpectThat(static_cast<bool>(lookup()), where + " is missing");
        } catch (const base::Exception& error) {
            Mistakes.push_back(where + ": " + error.what());
        }
    }

    /// Calls visit(const T& record, const std::string& where) for each T in the value, however deeply nested.
    template <class T, class F>
    static void ForEach(const base::ValueType& type, const void* value, const std::string& where, const F& visit) {
        // A T is visited before its own members, so a T inside another T is found too. The path
        // grows on the way down: "x.json: " becomes "x.json: .Items[2].Reward" for the third item.
        // In a map, the number is the position and not the key.
        if (type.Kind == base::ValueKind::Record) {
            const base::AnyRecord record = type.Record(value);
            if (&record.Type == &base::RecordTypeOf<T>()) visit(*static_cast<const T*>(record.Object), where);
            for (const base::Member& member : record.Type.Members())
                member.Get(record.Object, [&](const void* part) {
                    ForEach<T>(*member.Type, part, where + "." + std::string(member.JsonName), visit);
                });
        } else if (type.Kind == base::ValueKind::Holder) {
            if (const void* held = type.Holder->Get(value)) ForEach<T>(*type.Item, held, where, visit);
        } else if (type.Container) {
            int32_t index = 0;
            type.Each(value, [&](const void*, const void* item) {
                ForEach<T>(*type.Item, item, base::Format("{0}[{1}]", where, index++), visit);
            });
        }
    }

    Managers::BalanceManager& Balance = Managers::BalanceManager::Instance();
    std::vector<std::string> Mistakes;
};

}
