#pragma once

class YControl;
class YWatchBase;

// What can be watched. Only the editor's thread watches, and lets watched objects die.
class YWatched {
public:
    YWatched() = default;
    YWatched(const YWatched&) {}
    YWatched& operator=(const YWatched&) { return *this; }

protected:
    ~YWatched();
    // Lets all watches forget this object; for destructors that call foreign code before they end.
    void ForgetWatches();

private:
    friend class YWatchBase;
    YWatchBase* first_ = nullptr;
};

class YWatchBase {
protected:
    YWatchBase() = default;
    explicit YWatchBase(YWatched* target) { Link(target); }
    ~YWatchBase() { Unlink(); }
    void Set(YWatched* target);

    YWatched* target_ = nullptr;

private:
    friend class YWatched;
    void Link(YWatched* target);
    void Unlink();

    YWatchBase* next_ = nullptr;
    YWatchBase* previous_ = nullptr;
};

// A pointer that becomes null when its object dies. Watches may go in any order.
template<class T>
class YWatch : private YWatchBase {
public:
    YWatch() = default;
    YWatch(T* target) : YWatchBase(target) {}
    YWatch(const YWatch& other) : YWatchBase(other.target_) {}
    YWatch& operator=(const YWatch& other)
    {
        Set(other.target_);
        return *this;
    }
    YWatch& operator=(T* target)
    {
        Set(target);
        return *this;
    }

    T* Get() const { return static_cast<T*>(target_); }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
};

using YControlWatch = YWatch<YControl>;
