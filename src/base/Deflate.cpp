#include "base/Deflate.h"

#include "base/Errors.h"

#include <zlib.h>

namespace base {

namespace {
constexpr int RawFormat = -MAX_WBITS;

z_stream StreamOver(ByteView input) {
    z_stream stream{};
    stream.next_in = const_cast<uint8_t*>(input.data());
    stream.avail_in = static_cast<uInt>(input.size());
    return stream;
}

void RequireMemory(int result) {
    if (result != Z_OK) throw std::bad_alloc();
}
}

Bytes Deflate(ByteView data) {
    z_stream stream = StreamOver(data);
    // MAX_MEM_LEVEL - 1 is zlib's default.
    RequireMemory(
        deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, RawFormat, MAX_MEM_LEVEL - 1, Z_DEFAULT_STRATEGY));
    const std::unique_ptr<z_stream, decltype(&deflateEnd)> end(&stream, deflateEnd);
    Bytes compressed(deflateBound(&stream, data.size()));
    stream.next_out = compressed.data();
    stream.avail_out = static_cast<uInt>(compressed.size());
    deflate(&stream, Z_FINISH); // the buffer is always large enough
    compressed.resize(stream.total_out);
    return compressed;
}

Bytes Inflate(ByteView compressed, size_t maxSize) {
    z_stream stream = StreamOver(compressed);
    RequireMemory(inflateInit2(&stream, RawFormat));
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
    Bytes data;
    for (int result = Z_OK; result != Z_STREAM_END; result = inflate(&stream, Z_NO_FLUSH)) {
        // zlib also returns an error when it runs out of input or output space.
        if (result != Z_OK) throw IOException("The compressed data is damaged, truncated or too large.");
        data.resize(std::min<size_t>(maxSize, std::max<size_t>(4096, 2 * stream.total_out)));
        stream.next_out = data.data() + stream.total_out;
        stream.avail_out = static_cast<uInt>(data.size() - stream.total_out);
    }
    data.resize(stream.total_out);
    return data;
}

}
