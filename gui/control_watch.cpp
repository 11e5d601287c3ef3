/*
 * Chains the watches of an object into a doubly linked list that starts in the object: a new watch
 * goes to the front, any can leave from its place, and a dying object unlinks them all.
 */
#include "gui/control_watch.h"

YWatched::~YWatched()
{
    ForgetWatches();
}

void YWatched::ForgetWatches()
{
    while (first_)
        first_->Unlink();
}

void YWatchBase::Set(YWatched* target)
{
    if (target == target_)
        return;
    Unlink();
    Link(target);
}

void YWatchBase::Link(YWatched* target)
{
    target_ = target;
    if (!target)
        return;
    next_ = target->first_;
    if (next_)
        next_->previous_ = this;
    target->first_ = this;
}

void YWatchBase::Unlink()
{
    if (!target_)
        return;
    (previous_ ? previous_->next_ : target_->first_) = next_;
    if (next_)
        next_->previous_ = previous_;
    target_ = nullptr;
    next_ = previous_ = nullptr;
}
