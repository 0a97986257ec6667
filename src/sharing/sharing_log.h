#pragma once

// The log of the open model's sharing: logger::LogPrintToFileInModelFolder(shrLogFile, …)

#include "fundora/log.h"

inline constexpr char shrLogFile[] = "logs/modelsharing.log";
