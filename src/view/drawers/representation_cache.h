#pragma once

void drEnsureRepresentationCache();  // which colour and visibility each object has
