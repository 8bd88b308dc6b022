/*
 * Carries a service's error through the client: CheckError throws it as an exception, ToString
 * writes that exception as JSON, and GetErrorType gets the number back from a caught failure.
 */
#include "game/data/web/Answer.h"

#include "base/JsonWriter.h"

namespace HTTP {

void Answer::CheckError() const {
    // The server's stack trace becomes part of the message, so ToString returns it under
    // "Message", apart from the client's own trace.
    if (m_error != Error::None) throw Exception(m_error, m_errorText + "\nServerStackTrace:\n" + m_stackTrace);
}

std::string Answer::Exception::ToString() const {
    base::JsonWriter writer(base::JsonWriter::Layout::OneLine);
    writer.BeginObject();
    for (const char* name : {"Type", "TypeInt"}) { // both contain the number
        writer.Key(name);
        writer.Number(static_cast<int32_t>(m_type));
    }
    writer.Key("Message");
    writer.Text(m_message);
    writer.Key("ClientStackTrace");
    writer.Text(StackText());
    writer.EndObject();
    return writer.ToString();
}

Error ErrorExt::GetErrorType(const std::exception_ptr& failure) {
    const auto* exception = base::ErrorAs<Answer::Exception>(failure);
    return exception ? exception->Type() : Error::UnknownError;
}

}
