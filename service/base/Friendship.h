#pragma once

#include "service/base/Record.h"

namespace service {

/// Begins or ends it for both. Who are friends already keep their note names.
inline void setFriendship(Person &one, Person &other, bool exists)
{
    for (const auto &[person, partner] : {std::pair(&one, &other), std::pair(&other, &one)}) {
        if (!exists)
            (void)person->removeEntry("friends", partner->uid());
        else if (!person->table("friends").contains(partner->uid()))
            person->setEntry("friends", partner->uid(), {{"note_name", ""}});
    }
}

}
