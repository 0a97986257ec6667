#pragma once

void RegisterModelRecords();  // makes the record structs of this library known to the store; further calls do nothing
