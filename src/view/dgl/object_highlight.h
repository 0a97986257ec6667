#pragma once

void drDropCacheTable();  // which symbols are drawn as selected
