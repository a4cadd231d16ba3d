/*
 * Checks spelling through the COM service that Windows offers. The factory opens COM on its
 * thread, holds the service object and makes a checker for a language, and the speller copies what
 * the service lists into vectors. Calls that fail give empty results. Since wchar_t has 16 bits on
 * Windows, UTF-16 texts are handed over by a cast instead of a conversion. COM has to be closed on
 * the thread that opened it, so the factory must be destroyed where it was made.
 */
#ifdef _WIN32

#include <objbase.h>
#include <spellcheck.h>
#include <windows.h>
#include <wrl/client.h>

#include "orvo_spell_check_plugin/speller.h"

using Microsoft::WRL::ComPtr;

std::u16string toUtf16(const std::string& text) {
  // The first call only measures, the second fills. "é" is two bytes and gives size 1, "😀" is four
  // and gives 2. As the length is passed, no closing zero is counted; an empty text gives 0 and
  // stays empty.
  const int size = MultiByteToWideChar(CP_UTF8, 0, text.data(), int(text.size()), nullptr, 0);
  std::u16string wide(size, u'\0');
  MultiByteToWideChar(CP_UTF8, 0, text.data(), int(text.size()), reinterpret_cast<wchar_t*>(wide.data()),
                      size);
  return wide;
}

std::string toUtf8(const std::u16string& text) {
  const auto* wide = reinterpret_cast<const wchar_t*>(text.data());
  const int size = WideCharToMultiByte(CP_UTF8, 0, wide, int(text.size()), nullptr, 0, nullptr, nullptr);
  std::string narrow(size, '\0');
  WideCharToMultiByte(CP_UTF8, 0, wide, int(text.size()), narrow.data(), size, nullptr, nullptr);
  return narrow;
}

namespace {

// The pointer belongs to the string and is good only while that lives unchanged, so use it within
// one call.
const wchar_t* wide(const std::u16string& text) { return reinterpret_cast<const wchar_t*>(text.c_str()); }

/// Takes a text that the service allocated.
std::u16string take(wchar_t* text) {
  // The text must not be null, which callers check first. It is copied up to its closing zero and
  // then freed with COM's allocator, as its receiver owns it.
  std::u16string taken(reinterpret_cast<const char16_t*>(text));
  CoTaskMemFree(text);
  return taken;
}

class WindowsSpeller : public Speller {
 public:
  explicit WindowsSpeller(ComPtr<ISpellChecker> checker) : checker_(std::move(checker)) {}

  std::vector<SpellingError> check(const std::u16string& text) override {
    std::vector<SpellingError> errors;
    ComPtr<IEnumSpellingError> found;
    if (FAILED(checker_->Check(wide(text), &found)) || !found) return errors;
    // Reused for each finding; ReleaseAndGetAddressOf lets go of the last one first, which would
    // leak otherwise. The end of the list is S_FALSE, itself a success code, hence the comparison
    // with S_OK.
    ComPtr<ISpellingError> error;
    while (found->Next(error.ReleaseAndGetAddressOf()) == S_OK && error) errors.push_back(read(error.Get()));
    return errors;
  }

  std::vector<std::u16string> suggest(const std::u16string& word) override {
    std::vector<std::u16string> suggestions;
    ComPtr<IEnumString> found;
    if (FAILED(checker_->Suggest(wide(word), &found)) || !found) return suggestions;
    wchar_t* suggestion = nullptr;
    ULONG fetched = 0;
    while (found->Next(1, &suggestion, &fetched) == S_OK && fetched == 1 && suggestion)
      suggestions.push_back(take(suggestion));
    return suggestions;
  }

  void add(const std::u16string& word) override { checker_->Add(wide(word)); }
  void ignore(const std::u16string& word) override { checker_->Ignore(wide(word)); }

 private:
  static SpellingError read(ISpellingError* error) {
    SpellingError read;
    // If the action can't be read it stays NONE, and the plugin then drops the finding.
    CORRECTIVE_ACTION action = CORRECTIVE_ACTION_NONE;
    error->get_CorrectiveAction(&action);
    // The cast needs both enums in the same order: none 0, suggestions 1, replace 2, delete 3.
    read.action = CorrectiveAction(action);
    ULONG place = 0;
    if (SUCCEEDED(error->get_StartIndex(&place))) read.start = place;
    if (SUCCEEDED(error->get_Length(&place))) read.length = place;
    wchar_t* replacement = nullptr;
    if (action == CORRECTIVE_ACTION_REPLACE && SUCCEEDED(error->get_Replacement(&replacement)) && replacement)
      read.replacement = take(replacement);
    return read;
  }

  ComPtr<ISpellChecker> checker_;
};

class WindowsFactory : public SpellerFactory {
 public:
  // S_FALSE, for COM already open on this thread, counts as success and must be balanced too. If
  // the thread runs in another mode the call fails; the service is still tried, but COM isn't
  // closed later.
  WindowsFactory() : comInitialised_(SUCCEEDED(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED))) {
    CoCreateInstance(__uuidof(SpellCheckerFactory), nullptr, CLSCTX_INPROC_SERVER, IID_PPV_ARGS(&factory_));
  }
  // The service must be let go before COM is closed, and a member would outlive this body, so it
  // is reset by hand. Checkers must be gone as well: the plugin declares them after its factory,
  // so they are destroyed first.
  ~WindowsFactory() override {
    factory_.Reset();
    if (comInitialised_) CoUninitialize();
  }

  bool isThere() const { return factory_; }

  std::unique_ptr<Speller> create(const std::u16string& languageTag) override {
    BOOL supported = FALSE;
    // An unsupported language isn't a failed call, so the flag has to be tested as well.
    if (FAILED(factory_->IsSupported(wide(languageTag), &supported)) || !supported) return nullptr;
    ComPtr<ISpellChecker> checker;
    if (FAILED(factory_->CreateSpellChecker(wide(languageTag), &checker))) return nullptr;
    return std::make_unique<WindowsSpeller>(std::move(checker));
  }

  std::u16string defaultLanguage() override {
    wchar_t name[LOCALE_NAME_MAX_LENGTH];
    if (!GetUserDefaultLocaleName(name, LOCALE_NAME_MAX_LENGTH)) return u"en-US";
    return reinterpret_cast<const char16_t*>(name);
  }

 private:
  bool comInitialised_;
  ComPtr<ISpellCheckerFactory> factory_;
};

}  // namespace

std::unique_ptr<SpellerFactory> systemSpellerFactory() {
  auto factory = std::make_unique<WindowsFactory>();
  if (!factory->isThere()) return nullptr;
  return factory;
}

#endif
