/*
 * Plays short scenes in a classroom on a local server to check how voices travel, who may switch
 * devices and what is reported. perform gives its first part to the organizer and its second to
 * the attendee; playAlone has just the one. Each side acts through its Party and waits for events
 * written as text, which hears and hearsAll use up as they find them. meet makes the two wait for
 * each other, so both parts need the same number of calls in matching places.
 */
#include "tests/classroom/room/media/Studio.h"

#include "classroom/conference/units/SessionUnits.h"
#include "media/RtpHeader.h"

namespace {

using Audio = StudioTest;

bool hearsSound(Studio &studio)
{
    return pumpUntil([&] { return studio.loudestHeard > 1000; });
}

TEST_F(Audio, TwoHearEachOther)
{
    const auto talks = [](UserId other) {
        return [other = std::to_string(other)](Party &party, Studio &studio) {
            ASSERT_TRUE(party.hearsAll({"has mic 1", "has speaker 1"}));
            // The second AudioOpenMic succeeds as well but must not open the device again:
            // hearsAll uses up one "mic opened", and none may be left after it.
            EXPECT_TRUE(party->AudioOpenSpeaker() && party->AudioOpenMic() && party->AudioOpenMic());
            ASSERT_TRUE(party.hearsAll({"speaker opened", "mic opened", "mic level 1", "voice " + other}));
            EXPECT_TRUE(hearsSound(studio));
            EXPECT_TRUE(party.hears("status " + other + " 7")); // he has both devices, and speaks
            EXPECT_EQ(party.count("mic opened"), 0u);
            ASSERT_TRUE(party.meet());

            EXPECT_TRUE(party->AudioCloseMic() && party->AudioCloseSpeaker());
            EXPECT_TRUE(party.hearsAll({"mic closed", "speaker closed"}));
            EXPECT_TRUE(pumpUntil([&] { return party->UserQueryById(std::stoi(other))->status == 3; }));
        };
    };
    perform(talks(attendee), talks(organizer));
}

TEST_F(Audio, AListenerHearsUntilTheSpeakerIsMuted)
{
    perform(
        [&](Party &tess, Studio &) {
            EXPECT_TRUE(tess->AudioOpenMic());
            // Three meetings order the two parts. After the first, ann has heard the voice and
            // tess may mute; after the second, the mute holds and ann listens for quiet; after the
            // third, ann has had it and tess may unmute.
            ASSERT_TRUE(tess.meet());
            EXPECT_TRUE(tess->AudioMuteMic(true) && tess->AudioIsMicMute());
            tess.forget();
            EXPECT_TRUE(tess.hears("mic level 0"));
            ASSERT_TRUE(tess.meet() && tess.meet());
            EXPECT_TRUE(tess->AudioMuteMic(false));
        },
        [&](Party &ann, Studio &studio) {
            EXPECT_TRUE(ann->AudioOpenSpeaker());
            EXPECT_TRUE(ann.hearsAll({"voice 1001", "speaker level 1"}) && hearsSound(studio));
            ASSERT_TRUE(ann.meet() && ann.meet());
            // What was on its way is played, and then nothing more for longer than a packet takes.
            EXPECT_TRUE(pumpUntil([&] {
                // Each round starts from nothing and passes only if 150 ms of real time and a skip
                // of 200 ms bring neither a voice nor a silence event.
                ann.forget();
                std::this_thread::sleep_for(150ms);
                Party::skip(200ms);
                return ann.count("voice *") + ann.count("silence *") == 0;
            }));
            ASSERT_TRUE(ann.meet());
            EXPECT_TRUE(ann.hears("voice 1001"));
        });
}

TEST_F(Audio, AVoiceThatHasStoppedIsToldSilentAndAStrangeOneIsThePlaybacks)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins() && tess->AudioOpenSpeaker());
        // The packet is handed straight to the module, with sender 0. Its source number consists
        // of the same bytes as the rest and belongs to nobody here, so the voice is reported under
        // playbackUserId.
        tess->GetRoom().module<ModuleAudio>().OnReceiveData(DATA_AUDIO, 0, std::string(60, '\xC1'));
        const std::string silence = "silence " + std::to_string(playbackUserId);
        for (int report = 0; report < 4; ++report) {
            Party::skip(200ms);
            ASSERT_TRUE(tess.hears(silence));
        }
        // After the four reports and these seven seconds, some 7.8 in all, the silent voice is
        // still reported; seven more and it is gone.
        Party::skip(7s);
        EXPECT_TRUE(tess.hears(silence));
        Party::skip(7s);
        EXPECT_EQ(tess.count(silence), 0u);
    }));
}

// The numbers of the voices may belong to others by then.
TEST_F(Audio, VoicesAreForgottenWithTheirSession)
{
    perform(
        [&](Party &tess, Studio &studio) {
            EXPECT_TRUE(tess->AudioOpenSpeaker() && tess.hears("voice 1002"));
            ASSERT_TRUE(tess.meet() && tess.meet());
            for (int report = 0; report < 4; ++report) // his last ones
                Party::skip(200ms);
            // Drops the earlier silence events, so that the count below covers just the change of
            // session, in which the voice is told silent one last time.
            tess.forget();
            server->restart();
            ASSERT_TRUE(studio.rejoins());
            EXPECT_EQ(tess.count("silence 1002"), 1u);
        },
        [&](Party &ann, Studio &studio) {
            EXPECT_TRUE(ann->AudioOpenMic());
            ASSERT_TRUE(ann.meet() && ann->AudioCloseMic() && ann.meet());
            EXPECT_TRUE(studio.rejoins());
        });
}

TEST_F(Audio, TheTeacherOpensAndClosesAStudentsDevices)
{
    perform(
        [&](Party &tess, Studio &) {
            EXPECT_TRUE(tess->AudioOpenSpeaker());
            EXPECT_TRUE(tess->RoomActivateUserMic(attendee) && tess->RoomActivateUserCamera(attendee));
            ASSERT_TRUE(tess.hearsAll({"voice 1002", "video of 1002"}));
            EXPECT_TRUE(tess->RoomInactivateUserMic(0) && tess->RoomInactivateUserCamera(attendee));
            EXPECT_TRUE(tess.hears("no video of 1002"));
        },
        [&](Party &ann, Studio &) {
            EXPECT_TRUE(ann.hearsAll({"mic opened", "camera opened", "mic closed", "camera closed"}));
        });
}

// The local server refuses all of this. Another may pass it on.
TEST_F(Audio, AClassmateChangesNothingButWhatIsHers)
{
    perform(
        [&](Party &tess, Studio &) {
            EXPECT_TRUE(tess->AudioOpenSpeaker() && tess->AudioOpenMic() && tess->VideoOpenCamera());
            ASSERT_TRUE(tess.hearsAll({"mic opened", "video of 1001", "video of 1002", "voice 1002"}));
            // Taken only now that ann has been seen and heard, because idOf relies on finding both
            // users in the list.
            const auto members = server->attendees("c1");
            const auto idOf = [&](UserId user, SessionType session) {
                return std::ranges::find(members, user, &ClassroomServer::Attendee::userId)->roomUserId + session;
            };
            // Sends tess a resource update that claims to come from ann, as if a server had let it
            // through. An added channel gets the new number 900, while a removal must name the
            // number the channel already has. Owner 0 puts noId in place of an owner.
            const auto change = [&](SessionType session, std::uint8_t action, const char *name, UserId owner) {
                const ResourceItem channel{RESOURCE_CHANNEL, owner ? idOf(owner, session) : noId, name,
                                           action == UT_ADD ? 900 : Forger::channel(tess, session, name)};
                server->send("c1", organizer,
                             CUcSvrSessUpdateResourceRspn{
                                 idOf(attendee, session), idOf(organizer, session), {{action, channel}}});
            };
            change(SESSION_AUDIO, UT_REMOVE, "VOIP_SPEAKER", 0);
            change(SESSION_AUDIO, UT_ADD, "A_LIVE_ON_DEMAND", 0);
            change(SESSION_VIDEO, UT_ADD, "V_LIVE_ON_DEMAND", attendee);
            change(SESSION_VIDEO, UT_REMOVE, "VIDEO_1001", attendee);
            ASSERT_TRUE(settles(tess));
            for (const char *effect : {"mic closed", "camera closed", "video of *", "no video *"})
                EXPECT_EQ(tess.count(effect), 0u) << effect;
            tess.forget();
            EXPECT_TRUE(tess.hears("voice 1002"));
            // Her own channel she may remove. That this takes effect also shows that such updates
            // do reach tess, so the ones above were ignored and not lost.
            change(SESSION_VIDEO, UT_REMOVE, "VIDEO_1002", attendee);
            EXPECT_TRUE(tess.hears("no video of 1002"));
        },
        [](Party &ann, Studio &) { EXPECT_TRUE(ann->AudioOpenMic() && ann->VideoOpenCamera()); });
}

TEST_F(Audio, AnOrderThatComesBeforeTheSessionWaitsForIt)
{
    classroom.sessions = {};
    playTogether(
        [&](Party &tess) {
            // "done" is set after the order, so once ann hears it the order has come too, and has
            // found no audio session.
            ASSERT_TRUE(tess->RoomActivateUserMic(attendee) && tess->RoomSetData("done", 1) && tess.meet());
            // Opens the classroom under the same id and password but without the empty session
            // list, so that the audio session exists after the restart and the order can be
            // carried out.
            server->open({.id = classroom.id, .password = classroom.password});
            server->restart();
        },
        withStudio([&](Party &ann, Studio &studio) {
            ASSERT_TRUE(ann.hears("data done 1") && ann.meet());
            EXPECT_TRUE(studio.rejoins() && ann.hears("mic opened"));
        }));
}

TEST_F(Audio, RequestsBeforeTheSessionWaitForIt)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        EXPECT_TRUE(tess->AudioOpenMic() && tess->VideoOpenCamera());
        EXPECT_TRUE(tess->AudioMuteSpeaker(true) && tess->AudioIsSpeakerMute());
        // Unlike the requests above, these are refused outright before the session; a single one
        // that succeeded would make the whole expression true.
        EXPECT_FALSE(tess->AudioMuteMic(true) || tess->AudioIsMicMute() || tess->AudioOpenSpeaker()
                     || tess->AudioSetSpeakerVolume(5) || tess->VideoDisplay(organizer) || tess->AsBegin(false));
        ASSERT_TRUE(studio.joins());
        EXPECT_TRUE(tess.hearsAll({"mic opened", "camera opened"}));

        EXPECT_TRUE(tess->AudioSetSpeakerVolume(40));
        EXPECT_EQ(tess->AudioGetSpeakerVolume(), 40);
        EXPECT_TRUE(tess->AudioSetMicVolume(40));
        EXPECT_EQ(tess->AudioGetMicVolume(), 0); // this microphone has none to set
        EXPECT_FALSE(tess->AudioPlayMusic("a.mp3", "calm", true, ""));
        EXPECT_TRUE(tess->AudioStopMusic());
    }));
}

TEST_F(Audio, ACodecThatWeDoNotHaveOpensNothing)
{
    classroom.configuration = R"(<conf><audio enable="true" codec="106"/></conf>)";
    playAlone(withStudio([&](Party &tess, Studio &) {
        // The session must be there first: before it, AudioOpenMic accepts a request and lets it
        // wait, which would say nothing about the codec.
        ASSERT_TRUE(tess.joins() && tess.hears("audio 1"));
        EXPECT_FALSE(tess->AudioOpenMic() || tess->AudioOpenSpeaker());
    }));
}

// A further attendee in the organizer's process, who knows nothing but voices.
struct Visitor : IMeetingSink {
    struct Ear : ModuleBase {
        using ModuleBase::ModuleBase, ModuleBase::UpdateResource;
        void OnReceiveAppData(std::uint32_t, std::uint64_t sender, std::uint32_t, std::string_view data) override
        {
            const auto header = media::RtpHeader::read(media::asBytes(data));
            // A later packet replaces the earlier one of its sender, so the size of heard counts
            // senders. Byte 12 follows the fixed RTP header; those who speak here put 0xF1 there,
            // so an upper half of 0 or 1 is the server's doing.
            heard[UserId(sender)] = {GetNodeUserId(header->ssrc), data[12] >> 4};
        }
        void talk()
        {
            SendData(resources.GetDefaultChannel("VOIP_SPEAKER"), KIND_VOICE | FLAG_RELIABLE, std::string(60, '\xF1'));
        }
        bool listens()
        {
            return pumpUntil([&] { return IsReady(); })
                && UpdateResource({UT_JOIN_CHANNEL, *resources.FindByName("VOIP_LISTEN")});
        }
        std::uint32_t number() const { return session->GetUserID(); }
        std::map<UserId, std::pair<UserId, int>> heard;
    };

    Visitor(Party &party, const ClassroomServer &server, std::uint64_t id) : ear(party->GetRoom())
    {
        meeting->Init({.confId = "c1", .password = "secret", .userId = id, .albAddress = server.tcpBalancer()}, {},
                      {.m_dwUserID = id}, *this);
        meeting->Join(ROLE_ATTENDEE, false);
    }
    void OnJoinConfirm(std::uint32_t, const MeetingResources &) override {}
    void OnLeaveConfirm(std::uint32_t) override {}
    void OnLeaveIndication(std::uint32_t) override {}
    void OnSessionIndication(std::uint32_t type, CSmartPointer<IMeetingSession> session, bool) override
    {
        if (type == SESSION_AUDIO)
            ear.Init(session);
    }

    // Comes before the meeting so that it is destroyed after it, since the meeting's callbacks use
    // it.
    Ear ear;
    const MeetingPointer meeting{CreateMeeting()};
};

// Sends past the microphone, straight through the party's own audio session. All 60 bytes are
// alike, so the source number in the header is 0xF1F1F1F1 and not the sender's.
void forgeVoice(Party &party)
{
    Forger::sessionOf(party, SESSION_AUDIO)
        .SendData(Forger::channel(party, SESSION_AUDIO, "VOIP_SPEAKER"), KIND_VOICE | FLAG_RELIABLE,
                  std::string(60, '\xF1'), false);
}

TEST_F(Audio, TheServerGivesEachVoiceItsKeyAndItsTrueSource)
{
    perform(
        [&](Party &tess, Studio &) {
            Visitor visitor(tess, *server, 5);
            auto &heard = visitor.ear.heard;
            ASSERT_TRUE(visitor.ear.listens());
            // Repeated until a packet gets through. Only then does ann speak, so the keys are
            // given in a known order: 0 to the organizer, 1 to the attendee.
            ASSERT_TRUE(pumpUntil([&] {
                            forgeVoice(tess);
                            return !heard.empty();
                        })
                        && tess.meet());
            ASSERT_TRUE(pumpUntil([&] { return heard.size() == 2; }));
            EXPECT_THAT(heard,
                        testing::ElementsAre(std::pair(organizer, std::pair(organizer, 0)),
                                             std::pair(attendee, std::pair(attendee, 1))));
        },
        [&](Party &ann, Studio &) {
            ASSERT_TRUE(ann.meet());
            forgeVoice(ann);
        });
}

// The same number is his again after the server has forgotten everybody.
TEST_F(Audio, AVoiceThatComesBeforeItsSpeakerIsKnownGetsHisNameLater)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins() && tess->AudioOpenSpeaker());
        media::RtpHeader voice{.version = 3};
        const auto speaks = [&] {
            tess->GetRoom().module<ModuleAudio>().OnReceiveData(
                DATA_AUDIO, 0, media::asText(voice.packetWith(media::Bytes(48, 0xC1))));
        };
        {
            Visitor visitor(tess, *server, 5);
            ASSERT_TRUE(visitor.ear.listens());
            voice.ssrc = visitor.ear.number();
        }
        server->restart();
        ASSERT_TRUE(studio.rejoins());
        speaks();
        const std::string unknown = "silence " + std::to_string(playbackUserId);
        for (int report = 0; report < 4; ++report) {
            Party::skip(200ms);
            ASSERT_TRUE(tess.hears(unknown));
        }
        Visitor visitor(tess, *server, 5);
        ASSERT_TRUE(visitor.ear.listens());
        // What follows rests on the same number having been given out again: the packet that was
        // unknown before must now lead to user 5.
        ASSERT_EQ(visitor.ear.number(), voice.ssrc);
        speaks();
        EXPECT_TRUE(tess.hearsAll({unknown, "silence 5"}));
    }));
}

TEST_F(Audio, NoNumberOfStudentsTalksTheTeacherDown)
{
    playAlone(withStudio([&](Party &tess, Studio &studio) {
        ASSERT_TRUE(studio.joins());
        // A list keeps its elements in place, which matters because each meeting was given a
        // reference to its Visitor.
        std::list<Visitor> students;
        for (const std::uint64_t id : {5, 6, 7, 8})
            ASSERT_TRUE(students.emplace_back(tess, *server, id).ear.listens());
        const auto &heard = students.front().ear.heard;
        const auto allTalk = [&] { std::ranges::for_each(students, [](Visitor &each) { each.ear.talk(); }); };
        ASSERT_TRUE(pumpUntil([&] {
            allTalk();
            return heard.size() == 3;
        }));
        // The teacher comes last in every round, after four students who are already talking, and
        // must still be heard.
        EXPECT_TRUE(pumpUntil([&] {
            allTalk();
            forgeVoice(tess);
            return heard.contains(organizer);
        }));
    }));
}

} // namespace
