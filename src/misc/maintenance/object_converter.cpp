/*
 * Starts the object converter through a static .NET method and answers 0 whatever comes of it.
 */
#include "misc/maintenance/object_converter.h"

#include "base/plugins/dotnet_calls.h"

int cmdLaunchObjectConverter() {
    CallDotNetStaticMethod("ObjectConverterPlugin", "LaunchObjectConverter");
    return 0;
}
