#pragma once

namespace service {

struct World;

/// Lays the messages of content/messages.json where the chat server finds them at its next start; once in the life of
/// a state folder.
void laySampleMessages(World &world);

}
