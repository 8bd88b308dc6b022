#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"

namespace ZR_Core {

/// The scenario variables that all participants of a battle share, by their index in the scenario's list.
struct SyncVariablesData {
    BXDictionary<int32_t, int32_t> IntVariables;
    BXDictionary<int32_t, float> FloatVariables;
    BXDictionary<int32_t, bool> BoolVariables;
    WIRE_RECORD(SyncVariablesData)

    // Throw ArgumentException if the index already has a value of this type.
    void AddVariable(int32_t index, int32_t value) { IntVariables.Add(index, value); }
    void AddVariable(int32_t index, float value) { FloatVariables.Add(index, value); }
    void AddVariable(int32_t index, bool value) { BoolVariables.Add(index, value); }
    bool HasValue(int32_t index) const {
        return IntVariables.ContainsKey(index) || FloatVariables.ContainsKey(index) || BoolVariables.ContainsKey(index);
    }
    // Return 0 or false if there is no such value.
    int32_t ReadInt(int32_t index) const { return Read(IntVariables, index); }
    float ReadFloat(int32_t index) const { return Read(FloatVariables, index); }
    bool ReadBool(int32_t index) const { return Read(BoolVariables, index); }
    void Clear() { *this = {}; }

private:
    template <class T> static T Read(const BXDictionary<int32_t, T>& variables, int32_t index) {
        const T* value = variables.Find(index);
        return value ? *value : T{};
    }
};

}
