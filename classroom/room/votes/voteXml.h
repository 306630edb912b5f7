#pragma once

#include "classroom/room/base/XmlMessage.h"
#include "classroom/room/votes/VoteEvent.h"

#include <span>

struct Config;

/// Votes as the peers write them. The configuration names the site, the class and the own user.
[[nodiscard]] std::string encode_vote_stream(std::span<const CVoteGroup> groups, const Config &config);
[[nodiscard]] std::string encode_vote_result(const CVoteGroup &group, const Config &config);
/// Empty when nothing has been answered.
[[nodiscard]] std::string encode_vote_submit(const CVoteGroup &group, const Config &config);

/// On import the groups and their questions get new ids.
[[nodiscard]] std::vector<CVoteGroup> decode_vote_stream(std::string_view xml, bool isImport);
/// Counts one "command" of the type "submit". False when it names nobody, or somebody who has submitted before.
bool apply_vote_submit(XmlView command, CVoteGroup &group);
/// Marks and counts the own choices.
void apply_own_answers(const std::vector<CVoteResultItem> &answers, UserId own, CVoteGroup &group);
