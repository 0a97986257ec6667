#pragma once

// Turns of the event loop.

namespace fenestra {

bool IsHurried();          // a drive::Hurry lives: nobody waits for a clock
void ServeWaitingInput();  // what is queued now, without idle calls
void WakeScreen();         // from any thread

}  // namespace fenestra
