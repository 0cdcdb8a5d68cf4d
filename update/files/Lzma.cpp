/*
 * Compresses and unpacks whole strings in memory with liblzma. Compress() and Decompress() set up
 * the stream; Code() runs it in blocks of 64 KiB and releases it. An empty optional means failure.
 */
#include "update/files/Lzma.h"

#include <lzma.h>

#include <algorithm>

namespace update {

// Both guard against a stream that was made to exhaust the memory.
constexpr size_t c_largestFile = size_t{1} << 30;
constexpr uint64_t c_decoderMemory = 256 << 20;

static std::optional<std::string> Code(lzma_stream& stream, std::string_view input) {
    stream.next_in = reinterpret_cast<const uint8_t*>(input.data());
    stream.avail_in = input.size();
    std::string output;
    lzma_ret result = LZMA_OK;
    // The limit is tested between blocks. A stream stopped by it still has LZMA_OK and so counts
    // as failed below.
    while (result == LZMA_OK && output.size() <= c_largestFile) {
        char block[65536];
        stream.next_out = reinterpret_cast<uint8_t*>(block);
        stream.avail_out = sizeof block;
        // The whole input is there from the start, hence LZMA_FINISH. A stream that is cut off
        // ends with an error once there is no more progress.
        result = lzma_code(&stream, LZMA_FINISH);
        output.append(block, sizeof block - stream.avail_out);
    }
    lzma_end(&stream);
    if (result != LZMA_STREAM_END)
        return {};
    return output;
}

std::optional<std::string> Compress(std::string_view plain) {
    lzma_options_lzma options;
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    // A dictionary larger than the text gains nothing and costs memory when unpacking: 1 MiB of
    // text gets 1 MiB, and 100 bytes get the minimum of 4 KiB.
    options.dict_size = std::clamp<size_t>(plain.size(), LZMA_DICT_SIZE_MIN, options.dict_size);
    lzma_stream stream = LZMA_STREAM_INIT;
    return lzma_alone_encoder(&stream, &options) == LZMA_OK ? Code(stream, plain) : std::nullopt;
}

std::optional<std::string> Decompress(std::string_view packed) {
    lzma_stream stream = LZMA_STREAM_INIT;
    return lzma_alone_decoder(&stream, c_decoderMemory) == LZMA_OK ? Code(stream, packed) : std::nullopt;
}

}  // namespace update
