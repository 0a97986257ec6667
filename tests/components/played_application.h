/*
 * Runs a component application on a thread inside the test process, so that calls to it need no
 * separate program. Construction drops earlier connections and connects under the given name,
 * starting the thread from the connect callback.
 */
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <thread>

#include "component_client/application.h"
#include "components/rpc/rpclib.h"

// A thread plays the component application of this name, and is the current target.
class PlayedApplication {
public:
    PlayedApplication(const std::string& name, std::function<void()> play) {
        rpc_CloseAllConnections();
        EXPECT_EQ(0, rpc_Connect(name, [&](const std::string&) {
                      thread = std::jthread(play);
                      return rpc_OpenConnection(name, nullptr) == 0;
                  }));
    }
    // One that behaves, and answers one call.
    PlayedApplication(const std::string& name, const std::string& call,
                      std::function<int(component::Application_c&, component::Arguments_c&)> answer)
        : PlayedApplication(name, [=] {
              component::Application_c application(name);
              application.On(call, [&](component::Arguments_c& arguments) { return answer(application, arguments); });
              application.Run();
          }) {}
    // The thread member is joined after this body, so the connection must close first to let the
    // played application's wait end.
    ~PlayedApplication() { rpc_CloseAllConnections(); }

private:
    std::jthread thread;
};
