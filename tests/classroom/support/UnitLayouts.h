/*
 * Builds sample messages from short strings of letters, so that a decoder can be fed without any
 * encoder taking part. A message starts with the type, and then each letter adds its bytes at the
 * end; the letters for records expand into further letters by recursion. Numbers stand with their
 * lowest byte first. The tables below hold one row for each type, grouped by the dispatcher that
 * reads them, and the caller supplies the width of the type because a row does not know it.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Every unit's layout as peers know it, written down apart from the units' own field lists. A letter is a field:
///   b h w q  a number of 1, 2, 4, 8 bytes     c  the channel id, which is 0x0C0C0C0C     s  a text
///   1 2 4    the value 1 in that many bytes   0  a word that is 0
///   R U I    a resource, a user, a sequence item                                         p  a payload
/// Behind a '|' stands what a decoder forgives when it is cut off.
struct UnitLayout {
    std::uint16_t type;
    std::string_view letters;
    // Rows that leave this out get 10001; the others name their own code as the third value.
    int failure = 10001;

    /// The message, with a different value in each field; with `required` only as far as the '|'.
    [[nodiscard]] std::string bytes(std::size_t typeWidth = 2, bool required = false) const
    {
        // Both bytes are made, lowest first, and then cut to the width: type 0x3501 gives 01 35
        // with a width of 2, and type 7 gives just 07 with a width of 1.
        std::string message = std::string{char(type), char(type >> 8)}.substr(0, typeWidth);
        // Without a '|' find gives npos and substr keeps all letters, so such a unit is the same
        // with and without `required`. With a '|' in front only the type is left.
        for (char letter : required ? letters.substr(0, letters.find('|')) : letters)
            append(message, letter);
        return message;
    }

private:
    static void append(std::string &message, char letter)
    {
        // Each letter of a record goes through append again, so its fields get values from their
        // own offsets.
        const auto record = [&](std::string_view fields) {
            for (char field : fields)
                append(message, field);
        };
        // The value comes from the offset where the field starts and runs from 0x20 to 0x6F. It is
        // therefore never zero and its top bit is never set, which keeps numbers positive even
        // when read as signed. Type 119 with "ws" gives 77 00, then 22 four times, then 03 00 26
        // 26 26.
        const char value = char(0x20 + message.size() % 0x50);
        switch (letter) {
        case 'b': message.append(1, value); break;
        case 'h': message.append(2, value); break;
        case 'w': message.append(4, value); break;
        case 'q': message.append(8, value); break;
        case 'c': message.append(4, '\x0c'); break;
        case '0': message.append(4, '\0'); break;
        // A text is its length in two bytes and then three characters. The length 2 must be given
        // to append, because the literal holds a zero byte at which it would otherwise stop.
        case 's': message.append("\x03\0", 2).append(3, value); break;
        case 'p': message.append(5, value); break;
        case 'R': return record("hwsw");
        case 'U': return record("wqbqwwwqqss");
        case 'I': return record("wwssb");
        case '|': break;
        default: message.append("\x01\0\0\0", std::size_t(letter - '0'));
        }
    }
};

// clang-format off
inline const std::vector<UnitLayout> conferenceLayouts = {
    {110, "bsssqwwqbbsswwwwh01|U", 10009}, {111, "wwww2ww22sRR"}, {112, "wcw1", 10009}, {113, "wcwwbw", 10009},
    {114, "wcw2R"}, {115, "wcwwww2R"}, {116, "wcwww"}, {117, "wcwww"}, {118, "wcsww", 10009}, {119, "ws", 10009},
    {120, "wcsw", 10009}, {121, "wsb", 10009}, {122, "|s"}, {123, "|wwww"}, {124, "wcwwbwq", 10009}, {125, "ww"},
    {126, "ww"}, {127, "wcq"}, {130, "wc2|www2R"}, {134, "sw"}, {135, "wcwwwww2|R"}, {136, "|wc"}, {137, "wcww2|R"},
    {138, "|wc"}, {139, "wcw2|R"}, {140, "wcw"}, {141, "wcsw", 10009}, {143, "wcqws"},

    {210, "wcwwU"}, {211, "wcwww2|R"}, {212, "wcww"}, {213, "wcwwww"}, {214, "wcwb"}, {215, "wcwwb"}, {216, "wcwq"},
    {217, "wcwq"}, {218, "wcww"}, {219, "wcww"}, {220, "wc2|bR"}, {221, "wc2bR"}, {222, "wcb"}, {223, "wcb"},
    {224, "|wcw"}, {225, "|wcw"}, {226, "wch|p"}, {227, "wch2|R"}, {228, "wcwwwwh2R"}, {229, "wchw"}, {230, "wcwhw"},
    {231, "wc2bU"}, {232, "wc2|wwwh"}, {233, "|wc"}, {234, "wcwq"}, {235, "wcwwq"}, {236, "|wcww"}, {238, "wcwww"},
    {239, "wcww"}, {240, "wcww"}, {250, "wcww"}, {251, "wcwww"}, {252, "wcw"}, {253, "wcww"}, {254, "wcwss4"},
    {255, "wcss4www"}, {256, "wc2|ss4w"}, {257, "wcss"}, {258, "wcss"}, {259, "wc2ss"}, {260, "wcws"}, {310, "wcqss"},
    {311, "wcw"}, {312, "wcwsw"}, {313, "wcqs"},

    {1011, "|wcw"}, {1012, "wcwwwhw2|R"}, {1013, "wcww"}, {1014, "wcww"}, {1015, "wch|p"}, {1016, "wc2|bR"},
    {1017, "wc2|bR"}, {1018, "|wcw"}, {1019, "|wcww"}, {1020, "wcw"}, {1021, "wcww"}, {1022, "wwwww|p"}, {1023, "ww"},
    {1024, "wwwwwb"}, {1025, "www"}, {1026, "www"}, {1027, "wcwww"}, {1028, "wcwwww0b|p"}, {1030, "wcb"},
    {1032, "wcww"}, {1033, "wwww"}, {1035, "wwwwwbb"}, {1036, "|wcwws"}, {1040, "wcwss4"}, {1041, "wcwwss4w"},
    {1042, "wc2|ss4w"}, {1043, "wcss"}, {1044, "wcss"}, {1045, "wc2|ss"}, {1210, "|wcp"}, {1211, "|wcwwp"},
    {1220, "|wcp"}, {1221, "wchh"}, {3010, "|wcp"},

    {20011, "sssqssshwb"}, {20012, "sswswhb"}, {20013, "sw"}, {20014, "swcw"}, {20015, "hb"}, {20017, "wcw"},
    {20018, "wcww"}, {20019, "sssqssshwbwb1"}, {20020, "wcwb"}, {20021, "wcw"}, {20023, "wcsw"}, {20024, "|wc"},
    {20025, "wcw"}, {20026, "wcwwh"}, {20027, "wcwh"}, {20028, "swb"}, {20029, "wcwwww04|R"}, {20030, "wcs"},
    {20031, "sswswhhb"}, {20210, "|ww"}, {20211, "wcw"}, {20212, "wcw"}, {20213, "wcw"}, {20214, "wwb"}, {20215, "wh1"},
    {20216, "sw"}, {20217, "ch"}, {20219, "h"}, {20220, "wcw"}, {20221, "|w"}, {20222, "|w"}, {20223, "wcs"},
    {20224, "www"},
};

// Each row starts with '|', so with `required` these messages shrink to the two bytes of their
// type.
inline const std::vector<UnitLayout> roomModuleLayouts = {
    {11, "|4wwww4"}, {12, "|4wwww4"}, {30, "|ww"}, {31, "|ww44I2I"}, {32, "|www2I4I"}, {33, "|ww"}, {34, "|ww4I"},
    {35, "|ws"}, {36, "|w"}, {37, "|ww"}, {38, "|w"}, {39, "|w"}, {40, "|wws"}, {41, "|ww"}, {42, "|w"}, {43, "|w"},
    {44, "|w4I"}, {45, "|ws"}, {46, "|wI"}, {47, "|bR"}, {50, "|w0"}, {51, "|w4I"}, {52, "|wws"}, {53, "|ww4I"},
    {54, "|ww0"}, {110, "|p"}, {1011, "|wb"}, {1012, "|w2R"}, {1013, "|ssq"}, {1014, "|wq4"}, {1015, "|wq4"},
    {1016, "|wq"}, {1017, "|2bU"}, {1018, "|ss"}, {1019, "|w"}, {1020, "|w"}, {1021, "|wsw"}, {1022, "|sq"},
};

// The types fit in one byte, and the family table gives them that width. Type 17 has no fields, so
// its whole message is the byte 0x11.
inline const std::vector<UnitLayout> avModuleLayouts = {
    {7, "ww|p", 10011}, {8, "b", 10011}, {9, "b", 10011}, {10, "cbb", 10011}, {11, "cb", 10011}, {12, "cb", 10011},
    {13, "chhw", 10011}, {14, "cbb", 10011}, {15, "cbb", 10011}, {17, ""},
};

// Type 2001 has no fields and is just D1 07; only 2021 has a part that may be cut off.
inline const std::vector<UnitLayout> liveOnDemandLayouts = {
    {2001, ""}, {2002, "w"}, {2003, "w"}, {2004, "w"}, {2005, "hwsw", 10009}, {2006, "whws"}, {2007, "ws"},
    {2009, "whwws"}, {2010, "whwwws"}, {2020, "bbwwwwqwwws"}, {2021, "hw|p"}, {2022, "hwsw", 10009},
};

// No row has a '|', so every field is required. Type 0x3503 takes 2 + 4 + 5 + 5 = 16 bytes.
inline const std::vector<UnitLayout> albLayouts = {
    {0x3501, "qssshqsb1"}, {0x3502, "qssshqsb1swww1"}, {0x3503, "0ss"}, {0x3504, "whs"}, {0x3505, "s"},
    {0x3507, "qssshqsb1swww1"}, {0x3509, "0sshss"}, {0x350A, "0sshssss"},
};

// One-byte types again: 0x21 takes 1 + 8 + 8 + 5 + 4 + 1 = 27 bytes.
inline const std::vector<UnitLayout> uploadLayouts = {
    {0x21, "qqsw1"}, {0x22, "ws"}, {0x23, "|p"}, {0x24, "sqqsbw"}, {0x25, "ww"}, {0x26, "sw1"}, {0x27, "ws"},
    {0x28, "qqswsss1ws"}, {0x29, "sqqwss1wss"},
};
// clang-format on
