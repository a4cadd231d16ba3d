#pragma once

#include <QtQml/qqmlregistration.h>

#include <variant>
#include <vector>

#include "app/models/contact.h"
#include "app/models/recording.h"
#include "core/state/cubit.h"

/// What lies over the home screen's right pane: a recording's page opened from a contact, or the other way.
using DetailOverride = std::variant<Recording, Contact>;

/// The last one is on top. Two stacks are equal when they show the same records, whatever those hold.
struct DetailPaneStack {
  std::vector<DetailOverride> overrides;

  bool operator==(const DetailPaneStack& other) const;
};

/// The pages stacked over the home screen's right pane.
class DetailPaneCubit : public Cubit<DetailPaneStack> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(bool isNotEmpty READ isNotEmpty NOTIFY stateChanged)

 public:
  bool isNotEmpty() const { return !state().overrides.empty(); }
  /// Null when nothing is open.
  const DetailOverride* top() const { return isNotEmpty() ? &state().overrides.back() : nullptr; }

  Q_INVOKABLE void pushRecording(Recording recording) { push(std::move(recording)); }
  Q_INVOKABLE void pushContact(Contact contact) { push(std::move(contact)); }
  Q_INVOKABLE void pop();
  Q_INVOKABLE void clear() { publish({}); }
  /// Of recordings or people that are gone. The others stay in their order.
  void closePagesOf(const QStringList& ids);

 private:
  void push(DetailOverride page) {
    update([&page](DetailPaneStack& stack) { stack.overrides.push_back(std::move(page)); });
  }
};
