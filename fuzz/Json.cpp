/*
 * Parses the input as free JSON and as a Node, whose fields cover many kinds of values, and aborts
 * if a round trip changes the text.
 */
#include "base/DateTime.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "core/collections/BXDictionary.h"

namespace {

ENUM(Colour, int8_t, Red, Green = -3)

struct Node {
    bool Flag = false;
    uint16_t Number = 0;
    float Share = 0;
    std::string Text;
    base::Bytes Data;
    base::DateTime Date;
    base::TimeSpan Span;
    BXList<Node> Nodes;
    BXDictionary<Colour, std::optional<Colour>> Colours;
    base::Json Any;
    RECORD(Node)
};
DESCRIBE(Node, Flag, Number, Share, Text, Data, Date, Span, Nodes, Colours, Any)

}

/// If a text can be parsed, writing and parsing it again must give the same result.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    // The try block is the loop's body, so a text that one mode rejects is still tried in the
    // other.
    for (const auto source : {base::JsonSource::Machine, base::JsonSource::HandWritten}) try {
            const auto json = base::Json::Parse(text, source);
            // The written text is parsed in the default mode, whichever mode read the input.
            if (base::Json::Parse(json.ToString()).ToString() != json.ToString()) std::abort();
        } catch (const base::JsonException&) {
        }
    try {
        const auto node = base::FromJson<Node>(text);
        const std::string written = base::ToJson(node);
        // Comparing texts means that Node needs no equality operator.
        if (base::ToJson(base::FromJson<Node>(written)) != written) std::abort();
    } catch (const base::Exception&) {
    }
    return 0;
}
