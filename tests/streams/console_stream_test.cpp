/*
 * Puts a file in place of standard input, checks how lines are cut to fit the buffer and what the
 * end returns, then restores the input.
 */
#include "streams/console_stream.h"
#include "tests/support/temporary_folder.h"

#include <cstdio>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

TEST(ConsoleStream, ReadsLines)
{
    const TemporaryFolder folder;
    folder.Write("input", "abc\r\n1234567\nrest");
    const int console = dup(STDIN_FILENO);
    const int input = open((folder / "input").ToStdString().c_str(), O_RDONLY);
    dup2(input, STDIN_FILENO);
    close(input);

    YConsoleStream stream;
    char line[6];
    // Six bytes hold five characters and the final zero, so "1234567" takes two calls.
    for (const char* expected : {"abc", "12345", "67"}) {
        EXPECT_EQ(stream.ReadLine(line, sizeof line), 0);
        EXPECT_STREQ(line, expected);
    }
    EXPECT_EQ(stream.Read(line, sizeof line), 4);
    EXPECT_EQ(stream.ReadLine(line, sizeof line), 2);

    // Clears the end reached above, which stdin would otherwise remember.
    std::clearerr(stdin);
    if (console >= 0)
        dup2(console, STDIN_FILENO);
    close(console);
}
