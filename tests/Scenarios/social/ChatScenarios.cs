using System.Numerics;
using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class ChatScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Players_can_talk_in_area_channel_guild_and_world_chat()
    {
        var (ada, bo) = (Start("Ada", guild: true), Start("Bo", guild: true));

        // An extra press of Enter or a gamepad button after a dialogue must not move the keyboard focus to the chat.
        ada.Press(Key.Enter);
        ada.Press(Key.PadSouth);
        Assert.Null(ada.Town.a_vChattingCTRL);
        ada.Press(Key.Y);
        ada.WaitAndTap("guildTab");
        ada.WaitForText("No messages yet.");
        Say(ada, "only for us");
        bo.WaitForText("only for us");
        Assert.Single(bo.Texts, "only for us");

        ada.Tap("areaTab");
        Assert.Equal("Area 1", ada.TextOf("areaTab/caption"));
        var stood = ada.Town.a_vMainChar!.Owner.Position;
        ada.Press(Key.W);
        Say(ada, "[FF0000]red {0}");
        bo.WaitFor(() => bo.Texts.Count(text => text == "[FF0000]red {0}") == 2);

        // Characters who stand close together push each other by a tiny distance. A step is ten times as long as this
        // limit.
        Assert.InRange(Vector3.Distance(stood, ada.Town.a_vMainChar!.Owner.Position), 0, 0.005f);
        bo.Picture("preview and bubble");

        bo.Tap("chat");
        bo.Wait(0.3f);
        Say(bo, "Anyone for the Ember Colossus? Two places are left, and we start at nine sharp.");
        ada.Tap("channelTab");
        ada.WaitFor(() => Lines(ada).Any(line => line.StartsWith("Anyone")));
        ada.Tap("changeChannel");
        ada.Wait(0.3f);
        ada.Press(Key.Down);
        ada.Drag("tens", new Vector2(0, -52));
        ada.Picture("wheels");
        ada.Press(Key.Enter);
        ada.WaitForText("You're now in channel 92.");
        ada.WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL)!.a_bReady);
        Assert.Equal(["You're now in channel 92."], Lines(ada));

        Say(bo, "not for Ada");
        long odin = bo.Account.a_lOdin;
        bo.Tap("group");
        bo.Picture("groups");
        bo.Tap("toWorld");
        Say(bo, "hear ye");
        bo.Town.CloseChattingCTRL();
        bo.Picture("running line", 4);
        ada.WaitFor(() => Lines(ada).Count == 2);
        Assert.Equal(("hear ye", odin - 50), (Lines(ada)[1], bo.Account.a_lOdin));
        bo.WaitAndTap("chat");
        bo.Picture("window");
        bo.AssertInSync();
    }

    [Fact]
    public void The_newest_line_stays_in_view_unless_the_reader_has_scrolled_up()
    {
        var ada = Start("Ada");
        ada.Tap("chat");
        ada.Wait(0.3f);
        var view = ada.Widget("scroll").Get<ScrollView>()!;
        Tell(50);
        float end = view.Offset;
        Assert.Equal((50, 45), (Lines(ada).Count, KQ_ChattingMGR.a_inst.a_vChatLog.Count));
        Tell(1);
        Assert.True(end > 0 && view.Offset > end);

        view.ScrollTo(100);
        Tell(1);
        Assert.Equal(100, view.Offset, 0.1f);

        void Tell(int count)
        {
            for (int line = 0; line < count; line++)
                KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, $"Guest{line}");
            ada.Step(3);
        }
    }

    [Fact]
    public void Achievement_messages_use_the_readers_language_and_server_notices_run_five_times()
    {
        var (ada, bo) = (Start("Ada"), Start("Bo"));
        bo.Ask(() => Localization.Language = "한국어");
        var sword = ada.Account.GetCharacterDB()!.GetGearItem(KQ_EquipPart.weapon)!;
        sword.a_eGrade = KQ_ItemGradeType.legend;
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, SHOW_ACTION_TYPE.None, (int)sword.a_eGrade, sword);
        bo.WaitForText(bo.Ask(() => $"{Localization.Get(sword.a_vItemData!.a_strNameKey)} 획득!"));
        ada.WaitForText("Ada has found");
        scenario.Quit(bo);

        ServiceCommands.Send(
            scenario.Service.DataFolder,
            scenario.Service.WebPort,
            "announce The gates close at midnight"
        );
        ada.WaitFor(() => KQ_ChattingMGR.a_inst.a_iScrollCount == 1, 1200);
        ada.Picture("notice", 4);
        Assert.Equal(0, ada.BytesOfFrames(60));
        ada.GoTo("ui_scene_skill");
        ada.WaitForText("The gates close at midnight");
        Assert.Equal(1, KQ_ChattingMGR.a_inst.a_iScrollCount);
        ada.Picture("notice in a menu", 4);
        ada.WaitFor(() => KQ_ChattingMGR.a_inst.a_iScrollCount == 4, 600, 0.1f);
        ada.WaitFor(() => !ada.Shows("The gates close"), 120, 0.1f);
    }

    [Fact]
    public void The_chat_preview_and_the_chat_window_also_work_in_a_stage()
    {
        var ada = Start("Ada");
        ada.Tap("chat");
        ada.Wait(0.3f);
        Say(ada, "off to the fields");
        ada.Back();
        ada.EnterStage(StageIds.Adventure);
        ada.WaitForText("off to the fields");
        ada.Picture("stage", 2);
        ada.WaitAndTap("chat");
        ada.Wait(0.3f);
        Say(ada, "still here");
        ada.WaitFor(() => Lines(ada).Contains("still here"));
        Assert.False(ada.CanTap("areaTab"));
    }

    [Fact]
    public void Whispers_are_kept_for_offline_players_who_can_read_answer_and_delete_them()
    {
        scenario.Quit(Start("Bo"));
        var ada = Start("Ada");
        OpenWhispersWith(ada, "bo");
        ada.WaitForText("Whispers with Bo");
        for (int number = 1; number <= 23; number++)
        {
            scenario.Advance(TimeSpan.FromSeconds(2));
            Say(ada, $"word {number}");
            ada.WaitFor(() => Lines(ada).Count == number);
        }

        var cy = Start("Cy");
        scenario.Advance(TimeSpan.FromHours(25));
        var bo = scenario.Start("Bo").ReturnToTown();
        Assert.NotNull(bo.Find("unread"));
        bo.Tap("chat");
        bo.WaitAndTap("whisperTab");
        bo.WaitForText("1d 1h ago");
        bo.Picture("rooms");
        bo.TapInRow("word 23");
        bo.WaitFor(() => Lines(bo).Count == 20);
        Assert.All(Items(bo), item => Assert.Equal("1d 1h ago", item.m_vDateTime.Text));

        // When the room is drawn again, whispers from a third player must stay out of it, and new whispers must stay in
        // order.
        OpenWhispersWith(cy, "Bo");
        Say(cy, "psst");
        bo.WaitFor(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs.Count == 2);
        Say(bo, "I am back");
        ada.WaitFor(() => Lines(ada).Contains("I am back"));
        Say(ada, "at last");
        bo.WaitFor(() => Lines(bo).Contains("at last"));
        bo.Picture("room");
        bo.Widget("scroll").Get<ScrollView>()!.ResetToStart();
        bo.WaitAndTap("earlier");
        bo.WaitFor(() => Lines(bo).Count == 25);
        Assert.Equal(
            [.. Enumerable.Range(1, 23).Select(number => $"word {number}"), "I am back", "at last"],
            Lines(bo)
        );
        Assert.Equal(
            ["I am back"],
            Items(bo).Where(item => item.m_vMyNickName.Owner.Active).Select(item => item.m_vChatItem.PlainText)
        );

        // Lines that were read on arrival do not count as new.
        bo.Tap("leave");
        bo.WaitForText("psst");
        Assert.Equal([0, 1], bo.Ask(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs.Values.Select(room => room.a_btNew)));
        bo.TapInRow("at last", "delete");
        bo.Answer("text_key_ui_whisper_delete_check", "text_key_ui_ok");
        bo.Wait(0.5f);
        bo.TapInRow("psst");
        bo.WaitFor(() => Lines(bo) is ["psst"]);
        Assert.NotNull(bo.Find("headroom"));
        bo.Tap("leave");
        bo.WaitForText("psst");
        bo.Tap("allTab");
        Assert.Null(bo.Find("headroom"));
        Assert.Single(scenario.Restart(bo).ReturnToTown().Ask(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs));
    }

    [Fact]
    public void A_whisper_sent_during_a_disconnect_arrives_later_and_counts_as_read_if_open()
    {
        var (ada, bo) = (Start("Ada"), Start("Bo"));
        OpenWhispersWith(ada, "Bo");
        OpenWhispersWith(bo, "Ada");
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.CHAT_CHANNEL);
        bo.WaitFor(() => !KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL)!.a_bReady);
        Say(ada, "Are you there?");
        bo.WaitFor(() => Lines(bo) is ["Are you there?"], 1200);
        Say(ada, "Good.");
        bo.WaitFor(() => Lines(bo).Count == 2);

        var back = scenario.Restart(bo).ReturnToTown();
        Assert.Equal([0], back.Ask(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs.Values.Select(room => room.a_btNew)));
    }

    [Fact]
    public void A_sent_whisper_appears_under_its_recipient_even_if_the_same_text_was_blocked_before()
    {
        var (_, _, ada) = (Start("Bo"), Start("Cy"), Start("Ada"));
        OpenWhispersWith(ada, "Bo");
        for (int number = 1; number <= 5; number++)
            Say(ada, $"word {number}");
        var window = ada.Town.a_vChattingCTRL!;
        window.SendWhisper(window.a_vSelcetWhisperRoom!, "hello");
        ada.WaitForText("You're sending messages too fast.");
        ada.Town.CloseChattingCTRL();
        ada.Wait(6);
        OpenWhispersWith(ada, "Cy");
        Say(ada, "hello");
        ada.WaitFor(() => Lines(ada).Contains("hello"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_chat_line_sent_too_fast_stays_in_the_input_field_until_it_can_be_sent(bool isWhisper)
    {
        var (bo, ada) = (Start("Bo"), Start("Ada"));
        if (isWhisper)
            OpenWhispersWith(ada, "Bo");
        else
            ada.Tap("chat");
        ada.Wait(0.3f);
        for (int number = 1; number <= 5; number++)
            Say(ada, $"word {number}");
        Say(ada, "the last word");
        ada.Press(Key.Enter);
        ada.Press(Key.Enter);
        ada.WaitForText("You're sending messages too fast.");
        Assert.Single(Lines(ada), line => line.Contains("too fast"));
        Assert.Equal("the last word", ada.TextOf("popup_chat/words"));

        ada.Wait(6);
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.HasRead("the last word"));
        Assert.Equal("", ada.TextOf("popup_chat/words"));
        Assert.Equal(6, Lines(ada).Count(line => line.Contains("word")));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_chat_line_rejected_by_the_service_returns_to_the_input_field(bool isWhisper)
    {
        const string Draft = "precious";
        var (bo, ada) = (Start("Bo"), Start("Ada"));
        if (isWhisper)
            OpenWhispersWith(ada, "Bo");
        else
            ada.Tap("chat");
        ada.Wait(0.3f);
        Say(ada, "heard");
        ada.WaitFor(() => Lines(ada).Contains("heard"));

        // These lines reach the service too fast, as if it had been busy and had received the earlier lines late.
        var session = ada.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!;
        for (int number = 1; number <= 4; number++)
            session.SendCS_BROADCASTING(0, new CC_CHAT { m_strMSG = $"late {number}" });
        Say(ada, Draft);
        ada.WaitForText("You're sending messages too fast.");
        Assert.Equal(Draft, ada.TextOf("popup_chat/words"));

        // A line that was delivered does not return to the text field.
        ada.Widget("popup_chat/words").Get<TextField>()!.Text = "";
        session.SendCS_BROADCASTING(0, new CC_CHAT { m_strMSG = "late 5" });
        ada.Wait(1);
        Assert.Equal("", ada.TextOf("popup_chat/words"));
        Assert.False(bo.HasRead(Draft));
    }

    [Fact]
    public void An_incoming_whisper_does_not_interrupt_the_selection_of_a_channel()
    {
        var (bo, ada) = (Start("Bo"), Start("Ada"));
        ada.Tap("chat");
        ada.Wait(0.3f);
        ada.Tap("channelTab");
        ada.Tap("changeChannel");
        long to = ada.Account.a_lSerialNO;
        bo.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!.SendCS_WHISPER_REQ(to, "psst");
        ada.WaitFor(() => ada.Find("unread") != null);
        ada.Wait(1);
        Assert.NotNull(ada.Find("channelBar"));
        ada.Press(Key.Escape);
        ada.WaitFor(() => ada.CanTap("newWhisper"));
    }

    [Fact]
    public void An_incoming_whisper_does_not_interrupt_a_player_who_is_writing()
    {
        var (bo, ada) = (Start("Bo"), Start("Ada"));
        ada.Tap("chat");
        ada.Wait(0.3f);
        Say(ada, "first");
        long to = ada.Account.a_lSerialNO;
        bo.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!.SendCS_WHISPER_REQ(to, "psst");
        ada.WaitFor(() => ada.HasRead("psst"));
        ada.Wait(1);
        Say(ada, "second");
        bo.WaitFor(() => bo.HasRead("second"));
        Assert.True(ada.Hides("text_key_chat_new_whisper"));
        ada.Wait(3);
        Assert.True(ada.Hides("text_key_chat_new_whisper"));
        ada.WaitFor(() => ada.CanTap("newWhisper"));
    }

    [Fact]
    public void Each_chat_recipient_has_a_separate_draft()
    {
        var (_, _, ada) = (Start("Bo", guild: true), Start("Cy"), Start("Ada", guild: true));
        ada.Tap("chat");
        ada.Wait(0.3f);
        ada.Type("Hello all");
        ada.Tap("guildTab");
        ada.Type("Hello guild");
        OpenWhispers("Bo");
        ada.Type("Hello Bo");
        OpenWhispers("Cy");
        Assert.Equal("", Begun());
        ada.Tap("allTab");
        Assert.Equal("Hello guild", Begun());
        ada.Tap("channelTab");
        Assert.Equal("Hello all", Begun());
        OpenWhispers("Bo");
        Assert.Equal("Hello Bo", Begun());

        // Closes the chat in the middle of a line, as the start of a raid does.
        ada.Tap("guildTab");
        ada.Town.CloseChattingCTRL();
        ada.Step(2);
        ada.Tap("chat");
        ada.Wait(0.3f);
        ada.Type("!");
        Assert.Equal("Hello guild!", Begun());

        string Begun() => ada.Widget("popup_chat/words").Get<TextField>()!.Text;

        void OpenWhispers(string name)
        {
            ada.Tap("whisperTab");
            ada.WaitAndTap("newWhisper");
            ada.WaitForText("Search by name to find others.");
            Say(ada, name);
            ada.WaitAndTap("whisper");
            ada.WaitFor(() => ada.CanTap("sendWhisper"));
        }
    }

    [Fact]
    public void Chat_lines_older_than_a_day_show_days_and_hours()
    {
        var ada = Start("Ada");
        ada.Tap("chat");
        ada.Wait(0.5f);
        Say(ada, "Good evening");
        ada.WaitForText("Just now");
        scenario.Advance(TimeSpan.FromHours(1));
        ada.WaitForText("1h ago", 1200);
        scenario.Advance(TimeSpan.FromHours(24));
        ada.WaitForText("1d 1h ago", 1200);
    }

    [Fact]
    public void An_open_list_of_whispers_updates_its_times()
    {
        var (ada, bo) = (Start("Ada"), Start("Bo"));
        long to = ada.Account.a_lSerialNO;
        bo.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL))!.SendCS_WHISPER_REQ(to, "psst");
        ada.WaitFor(() => ada.HasRead("psst"));
        ada.Tap("chat");
        ada.WaitAndTap("whisperTab");
        ada.WaitForText("Just now");
        scenario.Advance(TimeSpan.FromMinutes(5));
        ada.WaitForText("5m ago");

        ada.TapInRow("psst");
        ada.WaitFor(() => Lines(ada) is ["psst"]);
        Assert.False(ada.Ask(KQ_ChattingMGR.a_inst.GetWhisperNewCheck));
    }

    [Fact]
    public void A_whisper_to_a_deleted_account_says_that_the_player_was_not_found()
    {
        var (ada, bo) = (Start("Ada"), Start("Bo"));
        OpenWhispersWith(ada, "Bo");
        bo.Account.Start(bo.Account.DoAPI_DELETE_ACCOUNT());
        bo.Wait(1);
        Say(ada, "Are you there?");
        ada.WaitForText("Player not found.");
    }

    [Fact]
    public void A_world_message_with_a_lost_reply_is_not_charged_again_when_it_is_resent()
    {
        var (bo, ada) = (Start("Bo"), Start("Ada"));
        long odin = ada.Account.a_lOdin;
        ada.Tap("chat");
        ada.Wait(0.5f);
        ada.Tap("group");
        ada.WaitAndTap("toWorld");
        scenario.Faults.Fail(KQ_API.kq_use_odin, Fault.Lost, 2);
        Say(ada, "hear ye");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Wait(1);
        ada.Press(Key.Enter);
        ada.Answer("text_key_error_dbsync", "text_key_ui_continue");
        ada.WaitFor(ada.Account.IsSyncAPI);

        // The chat still has the unsent text.
        ada.SettleInTown().Tap("chat");
        ada.Wait(0.5f);
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.HasRead("hear ye"));
        Assert.Equal(odin - 50, ada.Account.a_lOdin);

        // The next line has its own price.
        Say(ada, "and again");
        bo.WaitFor(() => bo.HasRead("and again"));
        Assert.Equal(odin - 100, ada.Account.a_lOdin);
    }

    private static IEnumerable<KQ_ChatItemCtrl> Items(Player player) =>
        player.Ask(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.Owner.FindAll<KQ_ChatItemCtrl>());

    private static List<string> Lines(Player player) => [.. Items(player).Select(item => item.m_vChatItem.PlainText)];

    private static void Say(Player player, string text)
    {
        player.Type(text);
        player.Press(Key.Enter);
    }

    private static void OpenWhispersWith(Player player, string name)
    {
        player.Tap("chat");
        player.WaitAndTap("whisperTab");
        player.WaitAndTap("newWhisper");
        player.WaitForText("Search by name to find others.");
        Say(player, name);
        player.WaitAndTap("whisper");
        player.WaitForText("No messages yet.");
        player.WaitFor(() => player.CanTap("sendWhisper"));
    }

    private Player Start(string name, bool guild = false)
    {
        var player = scenario.StartInTown(name, 20, prepare: (hero, _) =>
        {
            if (guild)
                Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch");
        });
        player.WaitFor(() =>
            KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(guild ? GROUP_TYPE.CHAT_GUILD : GROUP_TYPE.CHAT_CHANNEL)!.a_bReady
        );
        return player;
    }
}
