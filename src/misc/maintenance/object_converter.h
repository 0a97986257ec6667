#pragma once

int cmdLaunchObjectConverter();  // a .NET application; the log tells when it isn't installed. 0
