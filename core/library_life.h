#pragma once

// The life of the library in the process, from its loading to the end of the program. Its one object stands in the
// library's main file and is the only static one with a destructor: the host's own static objects may still delete an
// instance after it, so nothing else may be gone by then.
class LibraryLife {
public:
    // Connects the folders with each other. When that fails, the library has no module and hosts get no instance.
    explicit LibraryLife(void (*connect)()) noexcept;
    // Lets the threads end that still run. The module stays: with a user alive, the host's audio thread may be inside.
    ~LibraryLife();
    LibraryLife(const LibraryLife&) = delete;
    LibraryLife& operator=(const LibraryLife&) = delete;
};
