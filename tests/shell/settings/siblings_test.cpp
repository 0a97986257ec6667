/*
 * Starts the .NET side and calls its methods, then compares the calls that the host has recorded.
 * Handlers stand in for methods that fail or look at their parameter; a handler that returns 0
 * means success. The record is shared and is emptied by reading it, so each test first throws away
 * what came before.
 */
#include "shell/settings/appl_siblings.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "dotnet/hosting.h"
#include "support/system.h"

namespace {
// Empties the record as it reads it, so a second call tells just what has happened since the
// first. A parameter is shown in brackets, as in "Run(right) ".
std::string calls() {
    std::string all;
    for (const dotnet::Call_s& call : dotnet::TakeCalls())
        all += call.method + (call.parameter.empty() ? "" : "(" + call.parameter + ")") + ' ';
    return all;
}
}  // namespace

TEST(DotNet, IsStartedInOrderAndWithoutWhatFails) {
    System system;
    dotnet::TakeCalls();
    // The proxy that fails is still listed as called, and the steps after it must go on.
    const dotnet::HandlerGuard broken("RunDotNetAnalysisProxy", [](const dotnet::Call_s&) { return 1; });
    applStartDotNetProxies();
    const std::string before = "RunDotNetModelProxy RunDotNetProxy RunDotNetCatalogProxy RunDotNetDrawingProxy RunDotNetAnalysisProxy ";
    EXPECT_EQ(calls(), before + "InitializeDirectManipulationManager RunPluginManagerInDefaultAppDomain ");
    EXPECT_NE(system.TakeLog().find("Failed to execute RunDotNetAnalysisProxy from Vorsk.Girdex.Analysis, Version"), std::string::npos);

    optOptions_c& options = optOptions_c::Get();
    options.SetBool("QZ_DISABLE_DIRECT_MANIPULATION", true);
    options.SetBool("QZ_PLUGIN_DEVELOPER_MODE", true);
    applStartDotNetProxies();
    EXPECT_EQ(calls(), before + "RunPluginManagerInDeveloperMode ");
    options.SetBool("QZ_DISABLE_DIRECT_MANIPULATION", false);
    options.SetBool("QZ_PLUGIN_DEVELOPER_MODE", false);
}

TEST(DotNet, MethodsGetTheirParameterAndEventsTheirAssembly) {
    System system;
    dotnet::TakeCalls();
    // The comparison gives false, thus 0 and success, for "right" alone.
    const dotnet::HandlerGuard tool("Tool.Run", [](const dotnet::Call_s& call) { return call.parameter != "right"; });
    EXPECT_TRUE(RunDotNetMethodWithParameter(dotModelAssembly, "Tool.Run", "right"));
    EXPECT_FALSE(RunDotNetMethodWithParameter(dotModelAssembly, "Tool.Run", "wrong"));
    // A path needs exactly a class and a method with one dot between them. The others are refused
    // before a call is made, as the record below shows.
    for (const char* path : {"Run", "A.Tool.Run", ".Run", "Tool."})
        EXPECT_FALSE(RunDotNetMethodWithParameter(dotModelAssembly, path, "")) << path;
    EXPECT_TRUE(dotRaiseEvent("OnModelLoad"));
    EXPECT_FALSE(RunChangeManager("OnChangeManagementSave"));
    EXPECT_EQ(calls(), "Run(right) Run(wrong) OnModelLoad OnDMViewIdentifiersChanged ");

    optOptions_c::Get().SetBool("QZ_DISABLE_DOTNET_FEATURES", true);
    // With the features switched off a call counts as done without being made, so even a method
    // that doesn't exist gives no failure.
    EXPECT_TRUE(CallDotNetStaticMethod(dotModelAssembly, "NoSuchMethod"));
    optOptions_c::Get().SetBool("QZ_DISABLE_DOTNET_FEATURES", false);
    EXPECT_EQ(calls(), "");
}
