/*
 * Turns script values into ActionGroups. groupsFrom() unwraps a value that already holds groups
 * made in C++, or else walks a list of lists, where itemFrom() fills an entry from an object's
 * properties. Submenus go through groupsFrom() again, so they can nest.
 */
#include "ui_kit/views/menus/action_item.h"

#include <QJSValueIterator>
#include <QVariant>

namespace {

template <class Each>
void forEach(const QJSValue& list, Each each) {
  // A value without a length, such as undefined, counts as an empty list.
  for (quint32 i = 0, count = list.property(QStringLiteral("length")).toUInt(); i < count; i++)
    each(list.property(i));
}

ActionItem itemFrom(const QJSValue& object) {
  ActionItem item;
  for (QJSValueIterator at(object); at.next();) {
    const QString name = at.name();
    const QJSValue value = at.value();
    const auto color = [&] { return value.toVariant().value<QColor>(); };
    if (name == u"icon")
      item.icon = value.toString();
    else if (name == u"label")
      item.label = value.toString();
    else if (name == u"isDestructive")
      item.isDestructive = value.toBool();
    else if (name == u"onTap")
      item.onTap = [value] {
        // An exception in the script comes back as an error value and would go unnoticed without
        // this.
        if (const QJSValue result = value.call(); result.isError())
          qWarning("%s", qPrintable(result.toString()));
      };
    else if (name == u"swatch")
      item.swatch = color();
    else if (name == u"isChecked")
      item.isChecked = value.toBool();
    else if (name == u"subItems")
      item.subItems = ActionItem::groupsFrom(value);
    else if (name == u"iconColor")
      item.iconColor = color();
    else if (name == u"enabled")
      item.enabled = value.toBool();
    else if (name == u"disabledTooltip")
      item.disabledTooltip = value.toString();
    else if (name == u"shortcut")
      item.shortcut = value.toVariant().value<OrvoShortcut>();
    else
      qWarning("A menu entry has no property \"%s\"", qPrintable(name));
  }
  return item;
}

}  // namespace

ActionGroups ActionItem::groupsFrom(const QJSValue& value) {
  if (value.isVariant()) return value.toVariant().value<ActionGroups>();
  ActionGroups groups;
  forEach(value, [&](const QJSValue& group) {
    // The capture is evaluated once per group, before its entries are read, so an empty list still
    // adds an empty group.
    forEach(group,
            [&, &items = groups.emplace_back()](const QJSValue& item) { items.push_back(itemFrom(item)); });
  });
  return groups;
}
