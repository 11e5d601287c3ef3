#include "core/buffer.h"
#include "core/string.h"

#include <gtest/gtest.h>
#include <thread>

// Each thread owns its copy; whoever writes must have copied the bytes before the other can free them.
TEST(SharingThreads, CopiesAreIndependent)
{
    for (int round = 0; round < 500; ++round) {
        YString text = YString::InitFromCString("shared text");
        YSharedBufferPtr bytes("shared bytes", 12);
        std::thread other([text, bytes]() mutable {
            text.Append('!');
            bytes.MakeUnique()[0] = 'S';
            EXPECT_EQ(text, "shared text!");
        });
        text.Set(0, 'S');
        bytes.MakeUnique()[11] = 'S';
        EXPECT_EQ(text, "Shared text");
        EXPECT_EQ(bytes.Bytes(), "shared byteS");
        other.join();
    }
}
