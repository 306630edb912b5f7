/*
 * Reads numbers and texts in turn from arbitrary bytes; each round consumes bytes or fails, so the
 * loop ends.
 */
#include "tests/support/Fuzz.h"

#include "classroom/base/ByteStream.h"

static void fuzzOne(std::string_view input)
{
    CDataPackage package = CDataPackage::Wrap(input);
    CByteStreamT stream(package);
    std::uint16_t number = 0;
    std::string text;
    while (stream)
        stream >> number >> text;
}

static const FuzzTarget target("byteStream", fuzzOne, {std::string("\x01\x00\x02\x00hi\x02\x00\x00\x00", 10)});
