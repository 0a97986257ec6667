#include "misc/maintenance/object_converter.h"

#include "openapi/model/dotnet_calls.h"

int cmdLaunchObjectConverter() { return CallDotNetStaticMethod("ObjectConverterPlugin", "LaunchObjectConverter"), 0; }
