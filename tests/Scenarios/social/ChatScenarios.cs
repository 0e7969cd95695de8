using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the chat window ("popup_chat") and its preview. There is one chat for all players in the same area, one for
/// each of the numbered channels, one for each guild, and one for the whole world, whose messages cost odin.
/// </summary>
public sealed class ChatScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void An_extra_press_after_a_dialogue_does_not_open_the_chat()
    {
        var ada = StartInTown("Ada");

        // Players read dialogues with these keys, and often press them once too often.
        ada.Press(Key.Enter);
        ada.Press(Key.PadSouth);

        Assert.Null(ada.Town.a_vChattingCTRL);
    }

    [Fact]
    public void Guild_members_can_talk_to_each_other()
    {
        var ada = StartInTown("Ada", isInGuild: true);
        var bo = StartInTown("Bo", isInGuild: true);

        // Y opens the chat.
        ada.Press(Key.Y);
        ada.WaitAndTap("guildTab");
        ada.WaitForText("No messages yet.");

        ada.Say("only for us");

        // The line appears in Bo's preview, but not above Ada's head.
        bo.WaitForText("only for us");
        Assert.Single(bo.Texts, "only for us");
    }

    [Fact]
    public void The_area_chat_also_appears_above_the_speakers_head_and_typing_does_not_move_the_hero()
    {
        const string TextWithMarkup = "[FF0000]red {0}";
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        ada.OpenChat();
        ada.Tap("areaTab");
        Assert.Equal("Area 1", ada.TextOf("areaTab/caption"));
        var oldPosition = ada.Town.a_vMainChar!.Owner.Position;

        // Outside of the chat, this key lets the hero walk.
        ada.Press(Key.W);
        ada.Say(TextWithMarkup);

        // Bo reads the markup as text, in the preview and in the speech bubble.
        bo.WaitFor(() => bo.Texts.Count(text => text == TextWithMarkup) == 2);
        bo.Picture("preview and bubble");

        // Characters who stand close together push each other by a tiny distance. A step is ten times as long as this
        // limit.
        Assert.InRange(Vector3.Distance(oldPosition, ada.Town.a_vMainChar!.Owner.Position), 0, 0.005f);
    }

    [Fact]
    public void Players_can_change_the_chat_channel_and_world_messages_reach_all_channels_for_50_Odin()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        ada.OpenChat();
        bo.OpenChat();
        bo.Say("Anyone for the Ember Colossus? Two places are left, and we start at nine sharp.");
        ada.Tap("channelTab");
        ada.WaitFor(() => ada.ChatLines.Exists(line => line.StartsWith("Anyone")));

        // Select channel 92 instead of 1 with the two number wheels, one for each digit. One is turned by a key, and
        // the other by dragging. Its chat doesn't show the lines of the old channel.
        ada.Tap("changeChannel");
        ada.Wait(0.3f);
        ada.Press(Key.Down);
        ada.Drag("tens", new Vector2(0, -52));
        ada.Picture("wheels");
        ada.Press(Key.Enter);
        ada.WaitForText("You're now in channel 92.");
        ada.WaitFor(() => ada.ChannelChat.a_bReady);
        Assert.Equal(["You're now in channel 92."], ada.ChatLines);

        // Ada can't read what Bo says in the old channel, but what he says to the world.
        bo.Say("not for Ada");
        long oldOdin = bo.Account.a_lOdin;
        bo.Tap("group");
        bo.Picture("groups");
        bo.Tap("toWorld");
        bo.Say("hear ye");
        bo.Town.CloseChattingCTRL();
        bo.Picture("running line", afterSeconds: 4);
        ada.WaitFor(() => ada.ChatLines.Count == 2);
        Assert.Equal("hear ye", ada.ChatLines[1]);
        Assert.Equal(oldOdin - 50, bo.Account.a_lOdin);
        bo.OpenChat();
        bo.Picture("window");
        bo.AssertInSync();
    }

    [Fact]
    public void The_newest_line_stays_in_view_unless_the_reader_has_scrolled_up()
    {
        const int LinesKeptForLater = 45;
        var ada = StartInTown("Ada");
        ada.OpenChat();
        var list = ada.Widget("scroll").Get<ScrollView>()!;

        // The lines are higher than the window, which shows the end of the list.
        AddLines(50);
        float oldOffset = list.Offset;
        Assert.True(oldOffset > 0);
        Assert.Equal(50, ada.ChatLines.Count);

        // The game keeps fewer lines than the window shows for the next time that the chat opens.
        Assert.Equal(LinesKeptForLater, KQ_ChattingMGR.a_inst.a_vChatLog.Count);

        // The list moves on to the next line.
        AddLines(1);
        Assert.True(list.Offset > oldOffset);

        // The reader has scrolled up, so the list stays where it is.
        list.ScrollTo(100);
        AddLines(1);
        Assert.Equal(100, list.Offset, 0.1f);

        void AddLines(int count)
        {
            for (int line = 0; line < count; line++)
                KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, $"Guest{line}");
            ada.Step(3);
        }
    }

    [Fact]
    public void Messages_about_achievements_use_the_readers_language()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        bo.Ask(() => Localization.Language = "한국어");

        // Ada has a sword of such a high grade that the game tells everybody about it.
        var sword = ada.Account.GetCharacterDB()!.GetGearItem(KQ_EquipPart.weapon)!;
        sword.a_eGrade = KQ_ItemGradeType.legend;

        // Tell the others that Ada has found the sword.
        ada.Ask(() => ada.Town);
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, SHOW_ACTION_TYPE.None, (int)sword.a_eGrade, sword);

        ada.WaitForText("Ada has found");
        string koreanName = bo.Ask(() => Localization.Get(sword.a_vItemData!.a_strNameKey));
        bo.WaitForText($"{koreanName} 획득!");
    }

    [Fact]
    public void An_announcement_of_the_service_runs_through_the_picture_five_times_on_every_screen()
    {
        var ada = StartInTown("Ada");
        ServiceCommands.Send(
            scenario.Service.DataFolder,
            scenario.Service.WebPort,
            "announce The gates close at midnight"
        );

        // The first round is in town.
        ada.WaitFor(() => CountFinishedRounds() == 1, frames: 1200);
        ada.Picture("notice", afterSeconds: 4);

        // While the text moves, the game must not allocate memory.
        Assert.Equal(0, ada.BytesOfFrames(60));

        // The next rounds go on in the menu for skills. After the fifth one, the text disappears.
        ada.GoTo("ui_scene_skill");
        ada.WaitForText("The gates close at midnight");
        Assert.Equal(1, CountFinishedRounds());
        ada.Picture("notice in a menu", afterSeconds: 4);
        ada.WaitFor(() => CountFinishedRounds() == 4, frames: 600, seconds: 0.1f);
        ada.WaitFor(() => !ada.Shows("The gates close"), frames: 120, seconds: 0.1f);

        static int CountFinishedRounds() => KQ_ChattingMGR.a_inst.a_iScrollCount;
    }

    [Fact]
    public void The_chat_preview_and_the_chat_window_also_work_in_a_stage()
    {
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.Say("off to the fields");
        ada.Back();

        ada.EnterStage(StageIds.Adventure);

        ada.WaitForText("off to the fields");
        ada.Picture("stage", afterSeconds: 2);
        ada.OpenChat();
        ada.Say("still here");
        ada.WaitFor(() => ada.ChatLines.Contains("still here"));

        // A stage is no area of the town, so there is no such tab.
        Assert.False(ada.CanTap("areaTab"));
    }

    [Fact]
    public void A_line_sent_too_fast_stays_in_the_input_field_until_it_can_be_sent()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();

        // Ada sends six lines at once, which is one more than allowed. The sixth one stays in the input field, and can
        // be sent some seconds later.
        SendTooFast(ada, bo);
    }

    /// <summary>A whisper is a chat line to a single player.</summary>
    [Fact]
    public void A_whisper_sent_too_fast_stays_in_the_input_field_until_it_can_be_sent()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.OpenWhispersWith("Bo");

        // Ada sends six lines at once, which is one more than allowed. The sixth one stays in the input field, and can
        // be sent some seconds later.
        SendTooFast(ada, bo);
    }

    [Fact]
    public void A_line_rejected_by_the_service_returns_to_the_input_field()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();

        // The service receives too many lines of Ada at once, and rejects the last one. It is in the input field again.
        SendRejectedLine(ada, bo);
    }

    /// <summary>A whisper is a chat line to a single player.</summary>
    [Fact]
    public void A_whisper_rejected_by_the_service_returns_to_the_input_field()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.OpenWhispersWith("Bo");

        // The service receives too many lines of Ada at once, and rejects the last one. It is in the input field again.
        SendRejectedLine(ada, bo);
    }

    [Fact]
    public void Each_chat_recipient_has_a_separate_draft()
    {
        StartInTown("Bo", isInGuild: true);
        StartInTown("Cy");
        var ada = StartInTown("Ada", isInGuild: true);
        ada.OpenChat();

        // Begin a line to each, and send none of them.
        ada.Type("Hello all");
        ada.Tap("guildTab");
        ada.Type("Hello guild");
        ada.OpenWhispersWith("Bo");
        ada.Type("Hello Bo");
        ada.OpenWhispersWith("Cy");
        Assert.Equal("", ada.ChatDraft);

        // The tab for all lines keeps the last recipient, who was the guild.
        ada.Tap("allTab");
        Assert.Equal("Hello guild", ada.ChatDraft);
        ada.Tap("channelTab");
        Assert.Equal("Hello all", ada.ChatDraft);
        ada.OpenWhispersWith("Bo");
        Assert.Equal("Hello Bo", ada.ChatDraft);

        // The chat closes in the middle of a line, as it does when a raid starts.
        ada.Tap("guildTab");
        ada.Town.CloseChattingCTRL();
        ada.Step(2);
        ada.OpenChat();
        ada.Type("!");
        Assert.Equal("Hello guild!", ada.ChatDraft);
    }

    [Fact]
    public void Chat_lines_older_than_a_day_show_days_and_hours()
    {
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.Say("Good evening");
        ada.WaitForText("Just now");

        scenario.Advance(TimeSpan.FromHours(1));
        ada.WaitForText("1h ago", frames: 1200);

        scenario.Advance(TimeSpan.FromHours(24));
        ada.WaitForText("1d 1h ago", frames: 1200);
    }

    [Fact]
    public void A_world_message_with_a_lost_reply_is_not_charged_again_when_it_is_resent()
    {
        const int Price = 50;
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        long oldOdin = ada.Account.a_lOdin;
        ada.OpenChat();
        ada.Tap("group");
        ada.WaitAndTap("toWorld");

        // The service charges the message, but neither its reply nor that to the automatic retry arrives. On the
        // player's second try, the game notices that it has missed something, and loads the account again.
        scenario.Faults.Fail(KQ_API.kq_use_odin, Fault.Lost, times: 2);
        ada.Say("hear ye");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Wait(1);
        ada.Press(Key.Enter);
        ada.Answer("text_key_error_dbsync", "text_key_ui_continue");
        ada.WaitFor(ada.Account.IsSyncAPI);

        // The chat still has the unsent text.
        ada.SettleInTown().OpenChat();
        ada.Wait(0.2f);
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.HasRead("hear ye"));
        Assert.Equal(oldOdin - Price, ada.Account.a_lOdin);

        // The next message is charged again.
        ada.Say("and again");
        bo.WaitFor(() => bo.HasRead("and again"));
        Assert.Equal(oldOdin - 2 * Price, ada.Account.a_lOdin);
    }

    /// <summary>
    /// Sends five lines at once, which is the limit, and tests what happens to the sixth one.
    /// </summary>
    private static void SendTooFast(Player speaker, Player reader)
    {
        const string LastLine = "the last word";
        for (int number = 1; number <= 5; number++)
            speaker.Say($"word {number}");

        speaker.Say(LastLine);
        speaker.Press(Key.Enter);
        speaker.Press(Key.Enter);
        speaker.WaitForText("You're sending messages too fast.");
        Assert.Single(speaker.ChatLines, line => line.Contains("too fast"));
        Assert.Equal(LastLine, speaker.ChatDraft);

        // A few seconds later, it can be sent.
        speaker.WaitLong(6);
        speaker.Press(Key.Enter);
        reader.WaitFor(() => reader.HasRead(LastLine));
        Assert.Equal("", speaker.ChatDraft);
        Assert.Equal(6, speaker.ChatLines.Count(line => line.Contains("word")));
    }

    private static void SendRejectedLine(Player speaker, Player reader)
    {
        const string Draft = "precious";
        speaker.Say("heard");
        speaker.WaitFor(() => speaker.ChatLines.Contains("heard"));

        // These lines reach the service too fast, as if it had been busy and had received the earlier lines late.
        for (int number = 1; number <= 4; number++)
            SendWithoutWindow($"late {number}");
        speaker.Say(Draft);
        speaker.WaitForText("You're sending messages too fast.");
        Assert.Equal(Draft, speaker.ChatDraft);

        // Only the last line of the input field can return to it.
        speaker.Widget("popup_chat/words").Get<TextField>()!.Text = "";
        SendWithoutWindow("late 5");
        speaker.Wait(1);
        Assert.Equal("", speaker.ChatDraft);
        Assert.False(reader.HasRead(Draft));

        void SendWithoutWindow(string text) =>
            speaker.ChannelChat.SendCS_BROADCASTING(lTargetID: 0, new CC_CHAT { m_strMSG = text });
    }

    /// <summary>Starts in town, and waits for the connection to the chat.</summary>
    private Player StartInTown(string name, bool isInGuild = false)
    {
        var player = scenario.StartInTown(name, level: 20, prepare: (hero, _) =>
        {
            if (isInGuild)
                hero.JoinGuild("Dawnwatch");
        });
        player.WaitFor(() => player.IsOnline(isInGuild ? GROUP_TYPE.CHAT_GUILD : GROUP_TYPE.CHAT_CHANNEL));
        return player;
    }
}
