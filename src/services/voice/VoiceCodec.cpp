#include "services/voice/VoiceCodec.h"

#include "base/Errors.h"
#include "services/voice/VoiceWire.h"

#include <cmath>

#include <opus/opus.h>

// ---- Sound

float VoiceFrame::Loudness() const {
    double sum = 0;
    for (const int16_t sample : Samples) sum += double(sample) * sample;
    return float(std::sqrt(sum / Samples.size()) / INT16_MAX);
}

void VoiceFrame::Amplify(float factor) {
    for (int16_t& sample : Samples) sample = int16_t(std::clamp(sample * factor, float(INT16_MIN), float(INT16_MAX)));
}

// ---- Encoding

/// Doesn't use the speech mode, which would go silent for a moment after each lost packet.
VoiceEncoder::VoiceEncoder() : m_encoder(opus_encoder_create(VoiceFrame::Rate, 1, OPUS_APPLICATION_AUDIO, nullptr)) {
    constexpr int32_t BitsPerSecond = 20'000;
    if (!m_encoder) throw base::Exception("The voice encoder can't be created.");
    opus_encoder_ctl(m_encoder, OPUS_SET_BITRATE(BitsPerSecond));
    opus_encoder_ctl(m_encoder, OPUS_SET_VBR(0)); // or the size of encrypted packets would depend on what is said
}
VoiceEncoder::~VoiceEncoder() { opus_encoder_destroy(m_encoder); }

base::Bytes VoiceEncoder::Encode(const VoiceFrame& frame) {
    base::Bytes packet(VoicePacket::MaxSize);
    const int32_t size = opus_encode(m_encoder, frame.Samples.data(), int32_t(frame.Samples.size()), packet.data(),
                                     int32_t(packet.size()));
    packet.resize(std::max(size, 0));
    return packet;
}

// ---- Decoding

VoiceJitterBuffer::VoiceJitterBuffer() : m_decoder(opus_decoder_create(VoiceFrame::Rate, 1, nullptr)) {
    if (!m_decoder) throw base::Exception("The voice decoder can't be created.");
}
VoiceJitterBuffer::~VoiceJitterBuffer() { opus_decoder_destroy(m_decoder); }

void VoiceJitterBuffer::Clear() {
    m_packets.clear();
    m_isSpeaking = false;
}

void VoiceJitterBuffer::AddPacket(uint16_t number, base::Bytes packet) {
    // After 65535, the packets' numbers start again at 0.
    const int64_t fullNumber = m_lastReceived + int16_t(uint16_t(number - uint16_t(m_lastReceived)));
    m_lastReceived = std::max(m_lastReceived, fullNumber);
    if (!m_isSpeaking || fullNumber >= m_next) m_packets.insert_or_assign(fullNumber, std::move(packet));
    DropOldPackets();
}

/// Drops old packets, so that the delay doesn't grow.
void VoiceJitterBuffer::DropOldPackets() {
    constexpr size_t MaxPackets = 10, RemainingPackets = 4;
    if (m_packets.size() <= MaxPackets) return;
    while (m_packets.size() > RemainingPackets) m_packets.erase(m_packets.begin());
    m_next = m_packets.begin()->first;
}

/// Without a packet, the decoder extrapolates the voice.
void VoiceJitterBuffer::Decode(const base::Bytes* packet, VoiceFrame& frame) {
    const int32_t count =
        opus_decode(m_decoder, packet ? packet->data() : nullptr, packet ? int32_t(packet->size()) : 0,
                    frame.Samples.data(), int32_t(frame.Samples.size()), false);
    if (count != int32_t(frame.Samples.size())) frame = {}; // the packet isn't valid
}

bool VoiceJitterBuffer::PopFrame(VoiceFrame& frame) {
    constexpr size_t Reserve = 3; // frames, to compensate for delayed packets
    constexpr int32_t MaxGap = 5; // frames; after that the speaker has stopped
    if (!m_isSpeaking) {
        if (m_packets.size() < Reserve) return false;
        m_next = m_packets.begin()->first;
        m_missingFrames = 0;
        m_isSpeaking = true;
    }
    auto packet = m_packets.extract(m_next);
    m_missingFrames = packet ? 0 : m_missingFrames + 1;
    if (m_missingFrames > MaxGap) {
        m_isSpeaking = false;
        return false;
    }
    Decode(packet ? &packet.mapped() : nullptr, frame);
    ++m_next;
    return true;
}
