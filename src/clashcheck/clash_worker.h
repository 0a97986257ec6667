#pragma once

int clashStopWorker();  // 1 when one was running
