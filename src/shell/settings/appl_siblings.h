#pragma once

int applStartDotNetProxies();  // hands the callback objects to the libraries, then starts the .NET side
