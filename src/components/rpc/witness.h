#pragma once

#include <optional>

#include "components/rpc/dispatch.h"

// While it lives, it hears of each command that an application calls.
class RpcWitness_c {
public:
    RpcWitness_c();
    virtual ~RpcWitness_c();
    RpcWitness_c(const RpcWitness_c&) = delete;
    RpcWitness_c& operator=(const RpcWitness_c&) = delete;

    virtual void Before(const RpcCommand_s&, rpc::Arguments_t) = 0;
    virtual void After(const RpcCommand_s&, int result) = 0;

private:
    RpcWitness_c* const before;
};
