#pragma once

#include <QtGlobal>
#include <memory>

/// Recognises work that was overtaken. Each start takes a ticket; only the newest is current, and none is
/// once the Generation is gone.
///
///   const auto ticket = loads_.next();
///   const Page page = co_await fetch();
///   if (!ticket.isCurrent()) co_return;
class Generation {
 public:
  class Ticket {
   public:
    bool isCurrent() const { return *newest_ == number_; }

   private:
    friend class Generation;
    Ticket(std::shared_ptr<quint64> newest) : newest_(std::move(newest)), number_(*newest_) {}
    std::shared_ptr<quint64> newest_;
    quint64 number_;
  };

  Generation() = default;
  Generation(const Generation&) = delete;
  Generation& operator=(const Generation&) = delete;
  ~Generation() { invalidate(); }

  Ticket next() {
    ++*newest_;
    return current();
  }
  Ticket current() const { return Ticket(newest_); }
  /// Makes every ticket old.
  void invalidate() { ++*newest_; }

 private:
  std::shared_ptr<quint64> newest_ = std::make_shared<quint64>(0);
};
