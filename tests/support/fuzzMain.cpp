// Feeds decoders random, mutated and cut-off bytes, under AddressSanitizer and UndefinedBehaviorSanitizer.
//
// A decoder joins with a file of its own in its room's fuzz folder, say tpPdu.cpp, that holds nothing but
//
//     static void fuzzOne(std::string_view input) { ... }
//     static const FuzzTarget target("tpPdu", fuzzOne, {std::string("\x04\x02hi", 4)});
//
// Run all decoders briefly, or some of them for longer, with another seed:
//
//     classroom_fuzz
//     FUZZ_RUNS=1000000 FUZZ_SEED=7 classroom_fuzz tpPdu httpAnswer
//
// An input that makes a sanitizer speak, or its target abort, is printed as the last thing, in hexadecimal.

#include "tests/support/Fuzz.h"

#include <sanitizer/common_interface_defs.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>

namespace {

using Random = std::mt19937_64;

std::string current;

std::size_t below(Random &random, std::size_t limit) { return limit ? random() % limit : 0; }

std::string noise(Random &random)
{
    std::string bytes(below(random, below(random, 8) ? 64 : 4096), 0);
    std::generate(bytes.begin(), bytes.end(), [&] { return char(random()); });
    return bytes;
}

// Numbers at the edges of what a length or count field holds.
void plantNumber(std::string &bytes, Random &random)
{
    static constexpr std::array<std::uint64_t, 8> edges = {0,      1,          0x7f,       0x7fff,
                                                           0xffff, 0x7fffffff, 0xffffffff, 0xffffffffffffffff};
    const std::uint64_t number = edges[below(random, edges.size())];
    const std::size_t width = std::size_t(1) << below(random, 4);
    if (bytes.size() >= width) {
        std::memcpy(bytes.data() + below(random, bytes.size() - width + 1), &number, width);
    }
}

void mutate(std::string &bytes, const std::vector<std::string> &seeds, Random &random)
{
    const std::size_t at = below(random, bytes.size());
    switch (below(random, 7)) {
    case 0: // cut off
        bytes.resize(at);
        break;
    case 1: // one bit
        if (!bytes.empty()) {
            bytes[at] ^= char(1 << below(random, 8));
        }
        break;
    case 2: // one byte
        if (!bytes.empty()) {
            bytes[at] = char(random());
        }
        break;
    case 3: plantNumber(bytes, random); break;
    case 4: // something more
        bytes.insert(at, noise(random).substr(0, 16));
        break;
    case 5: // something less
        bytes.erase(at, below(random, 8));
        break;
    case 6: // two messages in one
        bytes.insert(at, seeds[below(random, seeds.size())]);
        break;
    }
}

std::string makeInput(const std::vector<std::string> &seeds, Random &random)
{
    if (seeds.empty() || below(random, 8) == 0) {
        return noise(random);
    }
    std::string bytes = seeds[below(random, seeds.size())];
    for (std::size_t changes = below(random, 5); changes > 0; --changes) {
        mutate(bytes, seeds, random);
    }
    return bytes;
}

void printCurrent()
{
    std::fprintf(stderr, "\ninput of %zu bytes:", current.size());
    for (const char byte : current) {
        std::fprintf(stderr, " %02x", unsigned(std::uint8_t(byte)));
    }
    std::fprintf(stderr, "\n");
}

std::uint64_t setting(const char *name, std::uint64_t otherwise)
{
    const char *value = std::getenv(name);
    return value ? std::strtoull(value, nullptr, 10) : otherwise;
}

void run(const FuzzTarget &target, std::uint64_t runs, std::uint64_t seed)
{
    Random random(seed);
    const auto start = std::chrono::steady_clock::now();
    for (std::uint64_t i = 0; i < runs; ++i) {
        current = makeInput(target.seeds, random);
        // A copy of the exact size, so that one byte too far is noticed.
        const std::vector<char> input(current.begin(), current.end());
        target.fuzzOne({input.data(), input.size()});
    }
    const std::chrono::duration<double> spent = std::chrono::steady_clock::now() - start;
    std::printf("%-24s %llu inputs, %.1f s\n", target.name, static_cast<unsigned long long>(runs), spent.count());
}

} // namespace

FuzzTarget::FuzzTarget(const char *name, Function fuzzOne, std::vector<std::string> seeds)
    : name(name), fuzzOne(fuzzOne), seeds(std::move(seeds))
{
    all().push_back(this);
}

std::vector<const FuzzTarget *> &FuzzTarget::all()
{
    static std::vector<const FuzzTarget *> targets;
    return targets;
}

int main(int argc, char **argv)
{
    __sanitizer_set_death_callback(printCurrent);
    std::signal(SIGABRT, [](int) { printCurrent(); });

    const std::vector<std::string> wanted(argv + 1, argv + argc);
    const std::uint64_t runs = setting("FUZZ_RUNS", 20000);
    const std::uint64_t seed = setting("FUZZ_SEED", 1);
    std::size_t ran = 0;
    for (const FuzzTarget *target : FuzzTarget::all()) {
        if (wanted.empty() || std::find(wanted.begin(), wanted.end(), target->name) != wanted.end()) {
            run(*target, runs, seed);
            ++ran;
        }
    }
    return ran > 0 && ran >= wanted.size() ? EXIT_SUCCESS : EXIT_FAILURE;
}
