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
    public void Keys_for_reading_dialogues_do_not_open_the_chat()
    {
        var ada = StartInTown("Ada");

        // Players often press these keys once too often, when the dialogue has already ended.
        ada.Press(Key.Enter);
        ada.Press(Key.PadSouth);

        Assert.Null(ada.Town.a_vChattingCTRL);
    }

    [Fact]
    public void A_guild_message_appears_in_the_chat_of_other_members_but_not_above_the_speakers_head()
    {
        var ada = StartInTown("Ada", isInGuild: true);
        var bo = StartInTown("Bo", isInGuild: true);

        // Y opens the chat.
        ada.Press(Key.Y);
        ada.WaitAndTap("guildTab");
        ada.WaitForText("No messages yet.");

        // The button beside the text field names those who will read the line.
        Assert.Equal("Guild", ada.TextOf("group"));
        ada.Say("only for us");

        // Bo sees the text only once: in the preview of the chat. A speech bubble would show it again.
        bo.WaitForText("only for us");
        Assert.Single(bo.Texts, "only for us");
    }

    [Fact]
    public void A_message_to_the_area_appears_in_the_chat_and_above_the_speakers_head()
    {
        const string TextWithMarkup = "[FF0000]red {0}";
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        ada.OpenChat();
        ada.Tap("areaTab");

        // The town has several numbered copies, the areas.
        Assert.Equal("Area 1", ada.TextOf("areaTab/caption"));
        Assert.Equal("Area 1", ada.TextOf("group"));

        ada.Say(TextWithMarkup);

        // Bo sees the text twice: in the preview of the chat and in a speech bubble. The markup has no effect.
        bo.WaitFor(() => bo.Texts.Count(text => text == TextWithMarkup) == 2);
        bo.Picture("preview and bubble");
    }

    [Fact]
    public void Keys_typed_in_the_chat_do_not_move_the_hero()
    {
        var ada = StartInTown("Ada");
        ada.OpenChat();
        var oldPosition = ada.Town.a_vMainChar!.Owner.Position;

        // Outside of the chat, this key lets the hero walk.
        ada.Press(Key.W);
        ada.Wait(0.5f);

        Assert.Equal(oldPosition, ada.Town.a_vMainChar!.Owner.Position);
    }

    [Fact]
    public void The_chat_of_another_channel_does_not_show_the_lines_of_the_old_one()
    {
        const int HeightOfDigit = 52;
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        ada.OpenChat();
        ada.Tap("channelTab");
        bo.OpenChat();
        bo.Say("Anyone for the Ember Colossus? Two places are left, and we start at nine sharp.");
        ada.WaitFor(() => ada.ChatLines.Exists(line => line.StartsWith("Anyone")));

        // Ada changes from channel 1 to 92. There is a wheel for each digit. She turns the last one from 1 to 2 with a
        // key, and the one before it from 0 to 9 by dragging it.
        ada.Tap("changeChannel");
        ada.Wait(0.3f);
        ada.Press(Key.Down);
        ada.Drag("tens", new Vector2(0, -HeightOfDigit));
        ada.Picture("wheels");
        ada.Press(Key.Enter);
        ada.WaitForText("You're now in channel 92.");
        ada.WaitFor(() => ada.ChannelChat.a_bReady);

        Assert.Equal(["You're now in channel 92."], ada.ChatLines);
    }

    [Fact]
    public void A_message_to_the_world_costs_50_Odin_and_reaches_players_in_other_chat_channels()
    {
        const string LineForChannel = "not for Ada";
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        ada.OpenChat();
        bo.OpenChat();
        ChangeToChannel92(ada);

        // Bo first writes to the channel that Ada has left, and then to the world.
        long oldOdin = bo.Account.a_lOdin;
        bo.Say(LineForChannel);
        SayToWorldAndCloseChat(bo, "hear ye");

        ada.WaitFor(() => ada.ChatContains("hear ye"));
        Assert.False(ada.ChatContains(LineForChannel));
        Assert.Equal(oldOdin - 50, bo.Account.a_lOdin);
        bo.AssertSameDataAsService();
    }

    [Fact]
    public void The_newest_line_stays_in_view_unless_the_reader_has_scrolled_up()
    {
        const float OffsetNearTop = 100;
        var ada = StartInTown("Ada");
        ada.OpenChat();
        var list = ada.Widget("scroll").Get<ScrollView>()!;

        // 50 lines are higher than the window, so it has scrolled to the end.
        AddLines(ada, 50);
        float oldOffset = list.Offset;
        Assert.True(oldOffset > 0);
        Assert.Equal(50, ada.ChatLines.Count);

        // The list moves on to the next line.
        AddLines(ada, 1);
        Assert.True(list.Offset > oldOffset);

        // The reader has scrolled up, so the list stays where it is.
        list.ScrollTo(OffsetNearTop);
        AddLines(ada, 1);
        Assert.Equal(OffsetNearTop, list.Offset, 0.1f);
    }

    /// <summary>When a player finds a great item, the game announces it in the chat.</summary>
    [Fact]
    public void Each_player_reads_announcements_about_others_in_their_own_language()
    {
        const string KoreanForFound = "획득";
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        bo.InGame(() => Localization.Language = "한국어");

        // Ada's game announces that she has found a sword of a high grade.
        var sword = ada.Account.GetCharacterDB()!.GetGearItem(KQ_EquipPart.weapon)!;
        sword.a_eGrade = KQ_ItemGradeType.legend;
        ada.Client.MakeCurrent();
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, SHOW_ACTION_TYPE.None, (int)sword.a_eGrade, sword);

        ada.WaitForText("Ada has found");
        string koreanName = bo.InGame(() => Localization.Get(sword.a_vItemData!.a_strNameKey));
        bo.WaitForText($"{koreanName} {KoreanForFound}!");
    }

    /// <summary>The operator of the service can announce something to all players.</summary>
    [Fact]
    public void An_announcement_scrolls_over_the_screen_five_times_even_if_the_player_opens_another_screen()
    {
        var ada = StartInTown("Ada");
        ServiceCommands.Send(
            scenario.Service.DataFolder,
            scenario.Service.WebPort,
            "announce The gates close at midnight"
        );

        // It scrolls over the screen once in town.
        ada.WaitFor(() => CountFinishedRounds() == 1, frames: 1200);
        ada.Picture("notice", afterSeconds: 4);

        // Moving the text must not allocate memory, because this would slow down the game.
        Assert.Equal(0, ada.BytesAllocatedInFrames(60));

        // It goes on in the menu for skills, and disappears after the fifth time.
        ada.GoTo("ui_scene_skill");
        ada.WaitForText("The gates close at midnight");
        Assert.Equal(1, CountFinishedRounds());
        ada.Picture("notice in a menu", afterSeconds: 4);
        ada.WaitFor(() => CountFinishedRounds() == 4, frames: 600, secondsPerFrame: 0.1f);
        ada.WaitFor(() => !ada.Shows("The gates close"), frames: 120, secondsPerFrame: 0.1f);

        static int CountFinishedRounds() => KQ_ChattingMGR.a_inst.a_iScrollCount;
    }

    [Fact]
    public void The_chat_also_works_in_a_stage_where_only_the_tab_for_the_area_is_missing()
    {
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.Say("off to the fields");
        ada.PressEscape();

        // The preview of the chat still shows the line from the town.
        ada.EnterStage(StageIds.Adventure);
        ada.WaitForText("off to the fields");
        ada.Picture("stage", afterSeconds: 2);

        ada.OpenChat();
        ada.Say("still here");
        ada.WaitFor(() => ada.ChatLines.Contains("still here"));
        Assert.False(ada.CanTap("areaTab"));
    }

    /// <summary>
    /// The service accepts five lines within a short time, and rejects the next one. A whisper is a line to a single
    /// player.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_line_sent_too_fast_returns_to_the_input_field_and_can_be_sent_later(bool isWhisper)
    {
        const string SixthLine = "word 6";
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        OpenChatOrWhispersWithBo(ada, isWhisper);

        for (int number = 1; number <= 6; number++)
            ada.Say($"word {number}");
        ada.WaitForText("You're sending messages too fast.");
        Assert.Equal(SixthLine, ada.ChatDraft);
        Assert.False(bo.ChatContains(SixthLine));

        // Some seconds later, she can send it. Now all six lines are in the chat, and none of them twice.
        ada.WaitLong(6);
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.ChatContains(SixthLine));
        Assert.Equal("", ada.ChatDraft);
        Assert.Equal(6, ada.ChatLines.Count(line => line.Contains("word")));
    }

    /// <summary>A draft is a line that the player has begun and not sent.</summary>
    [Fact]
    public void Each_chat_recipient_has_a_separate_draft_which_also_stays_when_the_chat_closes()
    {
        StartInTown("Bo", isInGuild: true);
        StartInTown("Cy");
        var ada = StartInTown("Ada", isInGuild: true);
        ada.OpenChat();

        // Ada begins a line to each recipient, except Cy.
        ada.Type("Hello channel");
        ada.Tap("guildTab");
        ada.Type("Hello guild");
        ada.OpenWhispersWith("Bo");
        ada.Type("Hello Bo");
        ada.OpenWhispersWith("Cy");
        Assert.Equal("", ada.ChatDraft);

        // She finds all drafts again. In the tab with all lines, she goes on writing to the last group, the guild.
        Assert.Equal("Hello guild", ReadDraftInTab(ada, "allTab"));
        Assert.Equal("Hello channel", ReadDraftInTab(ada, "channelTab"));
        ada.OpenWhispersWith("Bo");
        Assert.Equal("Hello Bo", ada.ChatDraft);

        // The chat closes in the middle of a line, as it does when a raid starts.
        ada.Tap("guildTab");
        CloseAndOpenChat(ada);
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

        scenario.AdvanceClock(TimeSpan.FromHours(1));
        ada.WaitForText("1h ago", frames: 1200);

        scenario.AdvanceClock(TimeSpan.FromHours(24));
        ada.WaitForText("1d 1h ago", frames: 1200);
    }

    [Fact]
    public void A_world_message_is_charged_only_once_if_the_reply_is_lost_and_the_player_sends_it_again()
    {
        const int Price = 50;
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        long oldOdin = ada.Account.a_lOdin;
        ada.OpenChat();
        ada.Tap("group");
        ada.WaitAndTap("toWorld");

        // Ada has to reload the account. The text is still in the chat then, so she sends it again.
        SayAndLoseReply(ada, "hear ye");
        TryAgainAndReload(ada);
        ada.ArriveInTown().OpenChat();
        ada.Wait(0.2f);
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.ChatContains("hear ye"));
        Assert.Equal(oldOdin - Price, ada.Account.a_lOdin);

        // The next message is charged again.
        ada.Say("and again");
        bo.WaitFor(() => bo.ChatContains("and again"));
        Assert.Equal(oldOdin - 2 * Price, ada.Account.a_lOdin);
    }

    private static void OpenChatOrWhispersWithBo(Player player, bool isWhisper)
    {
        player.OpenChat();
        if (isWhisper)
            player.OpenWhispersWith("Bo");
    }

    /// <summary>Closes the chat as the game does when a raid starts. Then the player opens it again.</summary>
    private static void CloseAndOpenChat(Player player)
    {
        player.Town.CloseChattingCTRL();
        player.Step(2);
        player.OpenChat();
    }

    private static string ReadDraftInTab(Player player, string tab)
    {
        player.Tap(tab);
        return player.ChatDraft;
    }

    private static void ChangeToChannel92(Player player)
    {
        player.ChannelChat.SendCS_CHANGEGROUP_REQ(nGroupID: 92, nMapID: 0, lTargetID: 0);
        player.WaitForText("You're now in channel 92.");
        player.WaitFor(() => player.ChannelChat.a_bReady);
    }

    private static void SayToWorldAndCloseChat(Player speaker, string text)
    {
        speaker.Tap("group");
        speaker.Picture("groups");
        speaker.Tap("toWorld");
        speaker.Say(text);

        // Take a picture of the message in the window, and one of it running over the screen.
        speaker.Picture("window");
        speaker.Town.CloseChattingCTRL();
        speaker.Picture("running line", afterSeconds: 4);
    }

    /// <summary>Lets the game show lines in the chat, which say that guests have come.</summary>
    private static void AddLines(Player reader, int count)
    {
        for (int line = 0; line < count; line++)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeEnter, $"Guest{line}");
        reader.Step(3);
    }

    /// <summary>
    /// Sends a message to the world. The service charges it, but the reply is lost. The game repeats the request by
    /// itself, and this reply is lost too.
    /// </summary>
    private void SayAndLoseReply(Player speaker, string text)
    {
        scenario.Faults.Fail(KQ_API.kq_use_odin, Fault.Lost, times: 2);
        speaker.Say(text);
        speaker.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
    }

    /// <summary>
    /// Sends the text in the chat again. The game notices that it has missed something, and reloads the account.
    /// </summary>
    private static void TryAgainAndReload(Player speaker)
    {
        speaker.Wait(1);
        speaker.Press(Key.Enter);
        speaker.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        speaker.WaitFor(speaker.Account.IsSyncAPI);
    }

    /// <summary>Starts in town, and waits for the connection to the chat.</summary>
    private Player StartInTown(string name, bool isInGuild = false)
    {
        var player = scenario.StartInTown(name, level: 20, prepare: (hero, _) =>
        {
            if (isInGuild)
                hero.JoinGuild("Dawnwatch");
        });
        player.WaitFor(() => player.IsConnectedTo(isInGuild ? GROUP_TYPE.CHAT_GUILD : GROUP_TYPE.CHAT_CHANNEL));
        return player;
    }
}
