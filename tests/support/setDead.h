#pragma once

#include <linux/filter.h>
#include <sys/socket.h>

#include <gtest/gtest.h>

/// The line to this end of a connection dies: what comes is dropped, and nobody is told.
inline void setDead(int socket, bool isDead)
{
    sock_filter drop{BPF_RET | BPF_K, 0, 0, 0};
    const sock_fprog program{1, &drop};
    EXPECT_EQ(setsockopt(socket, SOL_SOCKET, isDead ? SO_ATTACH_FILTER : SO_DETACH_FILTER, &program, sizeof program),
              0);
}
