#pragma once

// While a request runs the windows repaint, and what the operator presses is dropped.

// To be called again and again during a long operation.
void repintar_sem_entrada();
// True meanwhile: a button that was pressed just before must not act now, as a window opened here would take no key.
bool entrada_suspensa();
// Drops what was pressed during an operation that just ended.
void descartar_entrada();
