#pragma once

int InquireObject(int object, int sub);
