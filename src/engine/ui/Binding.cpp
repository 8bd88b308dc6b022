/*
 * Calls an operation of a component by name, with at most one argument. The name is looked up in
 * the target's type record at each call, so a wrong name is noticed only then.
 */
#include "engine/ui/Binding.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Unhandled.h"

namespace engine {

DESCRIBE(Binding, Target, Operation, Passes, Text, Number)

void Binding::Call(const std::any& value) const {
    if (!Target) return;
    std::vector<std::any> arguments;
    if (Passes == BoundValue::Text) arguments.emplace_back(Text);
    if (Passes == BoundValue::Number) arguments.emplace_back(Number);
    // If the event has no value, the operation is called without arguments.
    if (Passes == BoundValue::Value && value.has_value()) arguments.push_back(value);
    base::Unhandled::Run(base::UnhandledKind::Frame, [&] {
        const base::AnyRecord record = Target->AsRecord();
        const base::Operation* operation = record.Type.FindOperation(Operation);
        if (!operation)
            throw base::InvalidOperationException(std::string(record.Type.Name()) + " has no operation \"" + Operation +
                                                  "\".");
        operation->Call(const_cast<void*>(record.Object), arguments);
    });
}

}
