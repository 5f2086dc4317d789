/*
 * Points standard error at a device that is always full and checks that logging a line then does
 * not throw.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>

#include "engine/log.h"

TEST(Log, DropsWhatCannotBeWritten) {
    const int output = dup(STDERR_FILENO), full = open("/dev/full", O_WRONLY);
    ASSERT_GE(full, 0);
    dup2(full, STDERR_FILENO);
    EXPECT_NO_THROW(engine::log::Info("The disk is full."));
    dup2(output, STDERR_FILENO);
    close(full);
    close(output);
}
