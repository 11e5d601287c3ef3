#pragma once

#include "core/containers.h"
#include "core/sync.h"

#include <atomic>

struct YPluginParameterInfo;
struct YPluginSpecialParameterInfo;

// An effect module as its parameters see it.
class YParameterModule {
public:
    YParameterModule() = default;
    YParameterModule(const YParameterModule&) = delete;
    YParameterModule& operator=(const YParameterModule&) = delete;
    virtual ~YParameterModule() = default;

    // Somebody changed the parameter at this place of the list; -1: one of the special sets.
    virtual void OnParameterChange(int) {}

    // Guards what the module computes. It is the module's own until its parameters are made, then the plug-in's, so it
    // is always taken through this pointer.
    YLock* lock = &ownLock_;
    // The module has to compute its state anew.
    std::atomic<bool> parametersChanged = false;

    // The module owns what the lists point at and fills them in its constructor.
    YArray<YPluginParameterInfo*> parameters;
    YArray<YPluginSpecialParameterInfo*> specialParameters;
    // Lists that may change while the module runs, read only when `changesParameters` is set.
    bool changesParameters = false;
    YArray<YPluginParameterInfo*> extendedParameters;
    YArray<YPluginSpecialParameterInfo*> extendedSpecialParameters;

private:
    YLock ownLock_;
};
