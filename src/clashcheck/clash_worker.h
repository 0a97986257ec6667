#pragma once

// Runs the clash engine beside the program: starts it, hands on its findings while it works, and stops it.

#include <memory>
#include <string>

#include "clashcheck/exchange_files.h"

namespace ClashCheck {
class Worker;
}

// One run. It deletes itself once OnFinished has returned; whoever started it forgets it there.
class IClashCheckProgress {
public:
    explicit IClashCheckProgress(bool isInProcess);  // else the engine is a program of its own
    virtual ~IClashCheckProgress();
    IClashCheckProgress(const IClashCheckProgress&) = delete;
    IClashCheckProgress& operator=(const IClashCheckProgress&) = delete;

    bool SetEngineFolder(const std::string& folder);     // beside the program; false when no engine is there
    bool Start(std::unique_ptr<ClashCheckInputWriter>);  // false: nothing runs, and the run belongs to the caller
    void Cancel();                                       // from inside OnMessage it takes effect when that returns

    virtual void OnProgress(int done, int total) = 0;
    virtual void OnMessage(const ClashCheckMessage&) = 0;
    virtual void OnFinished(bool isCancelled) = 0;

protected:
    bool HasFailed() const;  // the engine ended before its work was done

private:
    void Tick();
    void Finish(bool isCancelled);
    std::unique_ptr<ClashCheck::Worker> worker;
    bool isTicking = false, isCancelled = false;
};
