#pragma once

#include <sys/resource.h>

#include <csignal>

/// While it lives no file can grow beyond `room` bytes, as on a disk without more.
class FullDisk {
 public:
  explicit FullDisk(rlim_t room = 8) {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &usual_);
    const rlimit limited{room, usual_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limited);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual_); }

 private:
  rlimit usual_;
};
