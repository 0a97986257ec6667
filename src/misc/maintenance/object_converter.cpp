#include "misc/maintenance/object_converter.h"

#include "openapi/model/dotnet_calls.h"

int cmdLaunchObjectConverter() {
    CallDotNetStaticMethod("ObjectConverterPlugin", "LaunchObjectConverter");
    return 0;
}
