/*
 * Switches the whole process to a German locale, from a folder next to the test program, and back
 * to "C" at the end.
 */
#pragma once

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <string>

// While it lives, the C library writes "0,5", as in many hosts.
class ForeignLocale {
public:
    ForeignLocale()
    {
        const auto program = std::filesystem::read_symlink("/proc/self/exe");
        // Must come before setlocale, which looks there for the locale.
        setenv("LOCPATH", (program.parent_path() / "locales").c_str(), 1);
        std::setlocale(LC_ALL, "de_DE.UTF-8");
        char text[8];
        std::snprintf(text, sizeof text, "%.1f", 0.5);
        // A failed setlocale shows up here, as the point would stay.
        EXPECT_EQ(std::string(text), "0,5") << "the foreign locale is missing";
    }
    ~ForeignLocale()
    {
        std::setlocale(LC_ALL, "C");
        unsetenv("LOCPATH");
    }
};
