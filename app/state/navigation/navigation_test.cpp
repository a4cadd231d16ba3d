/*
 * Checks the navigation's one-time keep flag, the reset of the profile's page, and the order of
 * the pages stacked in the detail pane.
 */
#include <gtest/gtest.h>

#include "app/state/navigation/detail_pane_cubit.h"
#include "app/state/navigation/navigation_cubit.h"

TEST(Navigation, ShowingTheSelectedPodcastKeepsTheSelectionOnce) {
  NavigationCubit navigation;
  navigation.showSelectedPodcast();
  // A new cubit is already on the podcasts, so there was no move and no flag.
  EXPECT_FALSE(navigation.takeKeepPodcastSelection());
  navigation.navigateToContacts();
  navigation.showSelectedPodcast();
  EXPECT_TRUE(navigation.isOnPodcasts());
  EXPECT_TRUE(navigation.takeKeepPodcastSelection());
  EXPECT_FALSE(navigation.takeKeepPodcastSelection());
}

TEST(Navigation, ProfilePagesAreChosenOnlyInTheProfile) {
  NavigationCubit navigation;
  navigation.selectProfileMenuItem("audio");
  EXPECT_EQ(navigation.state(), NavigationState{});
  navigation.navigateToProfile();
  navigation.selectProfileMenuItem("audio");
  EXPECT_EQ(navigation.profileItem(), "audio");
  // Entering the profile again publishes a whole new state, which drops "audio".
  navigation.navigateToProfile();
  EXPECT_EQ(navigation.profileItem(), "account");
}

TEST(DetailPane, PagesLieOnEachOther) {
  DetailPaneCubit pane;
  int changes = 0;
  QObject::connect(&pane, &CubitBase::stateChanged, [&changes] { changes++; });
  pane.pop();
  // Popping an empty stack must not even notify.
  EXPECT_EQ(changes, 0);
  Recording recording;
  recording.id = "r1";
  pane.pushRecording(recording);
  Contact contact;
  contact.id = "c1";
  pane.pushContact(contact);
  pane.pop();
  ASSERT_TRUE(pane.top());
  // The contact was on top, so the pop uncovers the recording.
  EXPECT_EQ(std::get<Recording>(*pane.top()).id, "r1");
}
