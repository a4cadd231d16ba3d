/*
 * Makes the worker pool on first use, never deletes it, and waits for its jobs when the
 * application ends.
 */
#include "core/waiting/worker.h"

#include <QCoreApplication>

QThreadPool* workerPool() {
  static QThreadPool* const pool = [] {
    qAddPostRoutine([] { workerPool()->waitForDone(); });
    return new QThreadPool;
  }();
  return pool;
}
