/*
 * Holds the words of the guided tours in one table, from a step's id to its title and body.
 * OnboardingArea looks them up by the id of the step that shows, once for the title and once for
 * the body. The order of the entries means nothing. A new step needs an entry under precisely its
 * own id, or it shows without words.
 */
#include "app/views/tour/onboarding_copy.h"

#include <QHash>

// The table is built at the first call and kept from then on; C++ lets that happen only once, even
// with several threads. Ids are compared whole and by case, so "home" doesn't find "home.search",
// and the dots have no meaning here. Of two entries with the same id the later one wins. Texts
// split over several lines are joined as they stand, so each piece needs its own space at the
// break. QString reads them as UTF-8, which signs such as the long minus rely on.
OnboardingCopy onboardingCopy(const QString& stepId) {
  static const QHash<QString, OnboardingCopy> copies = {
      {"home.upload",
       {"Upload your audio",
        "Drop in a recording and we will transcribe it, find the speakers, and get it ready to edit. Most "
        "audio and video formats work."}},
      {"home.search",
       {"Find anything",
        "Search across your recordings, people and folders. Words spoken inside a recording are searchable "
        "too."}},
      {"home.podcasts",
       {"Your recordings", "Everything you have uploaded lives here. Pick one to see its details."}},
      {"home.people",
       {"Your people",
        "Hosts and guests you have named. Once someone is here, we recognise their voice in future "
        "recordings."}},
      {"home.folders", {"Stay organised", "Drag a recording onto a folder to file it away."}},
      {"home.editPodcast",
       {"Open the editor",
        "Edit the transcript and the audio changes with it. Cut a sentence, and the words go with it."}},
      {"podcast.compositions",
       {"Open a composition",
        "Every version of your episode lives here. Click one to open it in the editor. Original is your "
        "recording untouched."}},
      {"podcast.hostGuest",
       {"Say who is hosting",
        "Everyone starts out as a guest. Click this pill to switch a role. Roles are per recording, so they "
        "can differ each time."}},
      {"editor.transcript",
       {"Edit like a document",
        "Delete a word here and it disappears from the audio. Right click a word and choose Correct to fix "
        "one that came out wrong, and clear filler words or long silences in a single pass."}},
      {"editor.topicRail",
       {"Jump between topics",
        "We break the recording into topics as it is transcribed. Each mark down this column is a topic or a "
        "paragraph. Hover one to see where it starts, and click it to jump straight there."}},
      {"editor.topics",
       {"Step through topics",
        "These arrows are a quick way to get around. Step back or forward one topic at a time."}},
      {"editor.composition",
       {"Try a different cut",
        "Every edit belongs to a composition. Your first edit creates one for you so the original is always "
        "preserved, and actions like creating a highlight start another. Duplicate any composition to try a "
        "different cut, ideal for building highlights alongside the full episode."}},
      {"editor.tab.export",
       {"Export when you are happy",
        "Bounce out the finished episode as audio, or take the transcript and timeline with you."}},
      {"editor.help",
       {"Help is one click away",
        "Open the user guide, keyboard shortcuts, this tour or what's new, or send us feedback."}},
      {"multitrack.track",
       {"One lane per input",
        "Every mic gets its own track. Solo or mute it to listen, set its gain, and double-click the name to "
        "rename it."}},
      {"multitrack.volume",
       {"Shape the volume",
        "Click the volume line to add a point, or press and drag to place one and set its level in one go. "
        "Right-click a point to smooth or remove it."}},
      {"multitrack.stretch",
       {"Move a whole stretch",
        "Hold Alt and drag the line between two points up or down. Both points move together, so the stretch "
        "keeps its shape."}},
      {"multitrack.tab.align",
       {"Line up the takes",
        "If the inputs drift apart, drag a track along the timeline, or nudge its start time here with − and "
        "+."}},
      {"multitrack.tab.project",
       {"Mix in one pass",
        "Let Auto-mix turn each mic down while that person is not talking, then reduce room reverb on one "
        "track or all of them. You can undo it."}},
      {"multitrack.publish",
       {"Create your recording",
        "When the mix sounds right, we render it and transcribe it, ready to edit. Already created? This "
        "updates its audio instead."}},
  };
  // An id without an entry, the empty one included, gives a default OnboardingCopy with two empty
  // strings, and nothing reports it. The caller gets its own copy. That costs little, as QString
  // shares its data until one side changes it.
  return copies.value(stepId);
}
