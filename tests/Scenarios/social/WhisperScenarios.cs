namespace Orvane.Scenarios;

/// <summary>
/// Tests whispers, which are chat lines to a single player. The tab for whispers lists a conversation for each player.
/// </summary>
public sealed class WhisperScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>A conversation first shows its last 20 whispers. The earlier ones are loaded with a button.</summary>
    [Fact]
    public void Whispers_to_an_offline_player_are_kept_and_the_conversation_shows_all_in_order()
    {
        const int PageSize = 20;
        string[] whispersOfAda = [.. Enumerable.Range(1, PageSize + 3).Select(number => $"word {number}")];

        // While Bo is offline, Ada writes more than fits into one page.
        scenario.QuitGame(StartInTown("Bo"));
        var ada = StartInTown("Ada");
        WhisperSlowlyToBo(ada, whispersOfAda);

        // A day later, Bo opens the conversation. It shows the last page.
        scenario.AdvanceClock(TimeSpan.FromHours(25));
        var bo = scenario.StartGame("Bo").ReturnToTown();
        OpenUnreadConversation(bo, whispersOfAda[^1]);
        bo.WaitFor(() => bo.ChatLines.Count == PageSize);
        Assert.All(bo.ChatItems, item => Assert.Equal("1d 1h ago", item.m_vDateTime.Text));

        SayAndWait(bo, "I am back", reader: ada);
        SayAndWait(ada, "at last", reader: bo);
        bo.Picture("conversation");

        // Bo loads the earlier whispers. Now he sees all of them.
        LoadEarlierWhispers(bo);
        bo.WaitFor(() => bo.ChatLines.Count == whispersOfAda.Length + 2);
        Assert.Equal([.. whispersOfAda, "I am back", "at last"], bo.ChatLines);
        AssertOnlyNamedWhisper(bo, "I am back");
    }

    [Fact]
    public void Whispers_of_different_players_are_in_separate_conversations()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        var cy = StartInTown("Cy");

        // Bo has the conversation with Ada open when Cy whispers too.
        OpenWhispers(bo, "Ada");
        ada.Whisper(bo, "I am Ada");
        bo.WaitFor(() => bo.ChatLines is ["I am Ada"]);
        cy.Whisper(bo, "I am Cy");
        bo.WaitFor(() => bo.ChatContains("I am Cy"));
        Assert.Equal(["I am Ada"], bo.ChatLines);

        // In the list of conversations, Ada's has no new whisper, and Cy's has one.
        bo.Tap("leave");
        bo.WaitForText("I am Cy");
        Assert.Equal([0, 1], CountNewWhispers(bo));
        Assert.True(HasNewWhispers(bo));

        // Bo deletes the conversation with Ada, and reads the other one.
        DeleteConversation(bo, "I am Ada");
        ReadWhisperFromCy(bo);
        Assert.False(HasNewWhispers(bo));

        // After a restart, there is still only the conversation with Cy. It has no new whispers.
        bo = scenario.RestartGame(bo).ReturnToTown();
        Assert.Equal([0], CountNewWhispers(bo));
    }

    /// <summary>In the town, a preview shows the newest lines of the chat. These can be whispers.</summary>
    [Fact]
    public void After_a_conversation_is_deleted_the_town_no_longer_shows_its_whispers()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        OpenWhispers(ada, "Bo");
        ada.Say("our secret");
        bo.WaitForText("our secret");

        // Bo deletes the conversation, and closes the chat.
        bo.OpenChat();
        bo.WaitAndTap("whisperTab");
        DeleteConversation(bo, "our secret");
        bo.PressEscape();
        bo.WaitFor(() => bo.Find("popup_chat") == null);

        Assert.DoesNotContain("our secret", bo.Texts);
    }

    /// <summary>Otherwise, everybody on the same channel would read the answer.</summary>
    [Fact]
    public void A_player_who_clicks_a_whisper_answers_in_its_conversation()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        bo.Whisper(ada, "One more raid?");
        ada.WaitForText("One more raid?");

        // Ada clicks the newest line of the chat in town, and writes.
        ada.Tap("newest");
        ada.WaitFor(() => ada.ChatLines is ["One more raid?"] && ada.CanTap("sendWhisper"));
        ada.Wait(0.3f);
        ada.Say("With pleasure");
        ada.WaitFor(() => ada.ChatLines is ["One more raid?", "With pleasure"]);

        // The tab with all lines also leads to the conversation.
        ada.Tap("allTab");
        ada.TapInRow("One more raid?");
        ada.WaitForText("Whispers with Bo");
    }

    /// <summary>The chat opens where the clicked line is, and not where the player has written last.</summary>
    [Fact]
    public void A_player_who_clicks_a_public_line_answers_in_public_even_after_a_whisper()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        var cy = StartInTown("Cy");
        OpenWhispers(ada, "Bo");
        ada.Say("psst");
        bo.WaitForText("psst");
        ada.Town.CloseChattingCTRL();

        // Cy asks everybody. Ada clicks that line in town, and writes.
        cy.OpenChat();
        cy.Say("Anyone for a raid?");
        ada.WaitForText("Anyone for a raid?");
        ada.Tap("newest");
        ada.Wait(0.5f);
        ada.Say("I am!");

        cy.WaitFor(() => cy.ChatContains("I am!"));
    }

    [Fact]
    public void Only_a_conversation_of_whispers_has_a_bar_with_the_name_of_the_other_player()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 10));
        OpenWhispers(ada, "Bo");
        Assert.Equal("Whispers with Bo", ada.TextOf("partnerBar/partner"));

        // The lines begin lower, so that the bar doesn't cover the first one.
        Assert.NotNull(ada.Find("headroom"));

        ada.Tap("allTab");

        Assert.Null(ada.Find("partnerBar"));
        Assert.Null(ada.Find("headroom"));
    }

    [Fact]
    public void A_whisper_sent_during_a_disconnect_arrives_later_and_counts_as_read_if_it_is_in_view()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        OpenWhispers(ada, "Bo");
        OpenWhispers(bo, "Ada");

        // Ada writes while Bo is disconnected. The whisper arrives when he is connected again.
        scenario.Disconnect(bo, GROUP_TYPE.CHAT_CHANNEL);
        bo.WaitFor(() => !bo.ChannelChat.a_bReady);
        ada.Say("Are you there?");
        bo.WaitFor(() => bo.ChatLines is ["Are you there?"], frames: 1200);
        ada.Say("Good.");
        bo.WaitFor(() => bo.ChatLines.Count == 2);

        // Bo has seen both whispers, so their conversation has no new whispers after a restart.
        bo = scenario.RestartGame(bo).ReturnToTown();
        Assert.Equal([0], CountNewWhispers(bo));
    }

    /// <summary>
    /// The service sends every whisper back to its sender, but without the recipient. So the game finds the recipient
    /// by the text. If it remembered a blocked whisper, the next one with this text would appear under the wrong name.
    /// </summary>
    [Fact]
    public void A_sent_whisper_appears_under_its_recipient_even_if_the_same_text_to_another_player_was_blocked()
    {
        StartInTown("Bo");
        StartInTown("Cy");
        var ada = StartInTown("Ada");

        // Nobody can send more than five whispers within a few seconds. The service blocks the sixth, which is the
        // "hello" to Bo.
        OpenWhispers(ada, "Bo");
        for (int number = 1; number <= 5; number++)
            ada.Say($"word {number}");
        ada.Say("hello");
        ada.WaitForText("You're sending messages too fast.");

        // Some seconds later, Ada can whisper again.
        ada.Town.CloseChattingCTRL();
        ada.WaitLong(6);
        OpenWhispers(ada, "Cy");
        ada.Say("hello");

        // The whisper appears in the open conversation with Cy.
        ada.WaitFor(() => ada.ChatLines.Contains("hello"));
    }

    /// <summary>When a whisper arrives, the chat window switches to the list of whispers.</summary>
    [Fact]
    public void An_incoming_whisper_does_not_interrupt_the_selection_of_a_channel()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.Tap("channelTab");
        ada.Tap("changeChannel");

        bo.Whisper(ada, "psst");

        // The game marks the new whisper, but the selection is still open.
        ada.WaitFor(() => ada.Find("unread") != null);
        ada.Wait(1);
        Assert.NotNull(ada.Find("channelBar"));

        // When the selection is closed, the window switches to the list of whispers.
        ada.Press(Key.Escape);
        ada.WaitFor(() => ShowsListOfWhispers(ada));
    }

    [Fact]
    public void An_incoming_whisper_does_not_interrupt_a_player_who_is_writing()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.Say("first");

        // Bo whispers to Ada, who goes on writing to everybody. So the window doesn't show the list of whispers yet.
        bo.Whisper(ada, "psst");
        ada.WaitFor(() => ada.ChatContains("psst"));
        ada.Wait(1);
        ada.Say("second");
        bo.WaitFor(() => bo.ChatContains("second"));
        Assert.False(ShowsListOfWhispers(ada));

        // The list opens when Ada has written nothing for five seconds. After three, it is still closed.
        ada.Wait(3);
        Assert.False(ShowsListOfWhispers(ada));
        ada.WaitFor(() => ShowsListOfWhispers(ada));
    }

    [Fact]
    public void An_open_list_of_whispers_updates_its_times()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        bo.Whisper(ada, "psst");
        ada.WaitFor(() => ada.ChatContains("psst"));

        // Ada opens the list of whispers, and leaves it open.
        ada.Tap("chat");
        ada.WaitAndTap("whisperTab");
        ada.WaitForText("Just now");

        scenario.AdvanceClock(TimeSpan.FromMinutes(5));

        ada.WaitForText("5m ago");
    }

    [Fact]
    public void A_whisper_to_a_deleted_account_says_that_the_player_was_not_found()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        OpenWhispers(ada, "Bo");

        // Bo deletes his account while Ada has their conversation open.
        bo.Account.Start(bo.Account.DoAPI_DELETE_ACCOUNT());
        bo.Wait(1);

        ada.Say("Are you there?");

        ada.WaitForText("Player not found.");
    }

    /// <summary>Starts in town, and waits for the connection to the chat.</summary>
    private Player StartInTown(string name)
    {
        var player = scenario.StartInTown(name, level: 20);
        player.WaitFor(() => player.ChannelChat.a_bReady);
        return player;
    }

    /// <summary>Whispers to Bo with pauses, because the game allows only a few lines at once.</summary>
    private void WhisperSlowlyToBo(Player speaker, string[] whispers)
    {
        // The search also finds him without the capital letter.
        OpenWhispers(speaker, "bo");
        speaker.WaitForText("Whispers with Bo");
        foreach (string whisper in whispers)
        {
            scenario.AdvanceClock(TimeSpan.FromSeconds(2));
            SayAndWait(speaker, whisper, reader: speaker);
        }
    }

    /// <summary>Opens the marked chat, and in it the conversation that ended with this whisper a day ago.</summary>
    private static void OpenUnreadConversation(Player player, string lastWhisper)
    {
        Assert.NotNull(player.Find("unread"));
        player.Tap("chat");
        player.WaitAndTap("whisperTab");
        player.WaitForText("1d 1h ago");
        player.Picture("conversations");
        player.TapInRow(lastWhisper);
    }

    /// <summary>Deletes the conversation that ends with this whisper from the open list.</summary>
    private static void DeleteConversation(Player player, string lastWhisper)
    {
        player.TapInRow(lastWhisper, "delete");
        player.AnswerMessageBox("text_key_ui_whisper_delete_check", "text_key_ui_ok");
    }

    /// <summary>Says a line in the open conversation, and waits until the reader sees it.</summary>
    private static void SayAndWait(Player speaker, string text, Player reader)
    {
        speaker.Say(text);
        reader.WaitFor(() => reader.ChatLines.Contains(text));
    }

    private static void ReadWhisperFromCy(Player player)
    {
        player.Wait(0.5f);
        player.TapInRow("I am Cy");
        player.WaitFor(() => player.ChatLines is ["I am Cy"]);
    }

    /// <summary>Scrolls to the top of the conversation, where a button loads its earlier whispers.</summary>
    private static void LoadEarlierWhispers(Player player)
    {
        player.Widget("scroll").Get<ScrollView>()!.ResetToStart();
        player.WaitAndTap("earlier");
    }

    /// <summary>Checks that the reader's own whisper shows the name of the speaker, and no other one does.</summary>
    private static void AssertOnlyNamedWhisper(Player reader, string ownWhisper)
    {
        var namedItem = Assert.Single(reader.ChatItems, item => item.m_vMyNickName.Owner.Active);
        Assert.Equal(ownWhisper, namedItem.m_vChatItem.PlainText);
    }

    /// <summary>True if the list of conversations is open, which has a button for a new one.</summary>
    private static bool ShowsListOfWhispers(Player player) => player.CanTap("newWhisper");

    /// <summary>Opens the chat window, and in it a new conversation with this player.</summary>
    private static void OpenWhispers(Player player, string nickname)
    {
        player.OpenChat();
        player.OpenWhispersWith(nickname);
        player.WaitForText("No messages yet.");
    }

    /// <summary>True if a mark shows the player that there are new whispers.</summary>
    private static bool HasNewWhispers(Player player) => player.InGame(KQ_ChattingMGR.a_inst.GetWhisperNewCheck);

    /// <summary>Returns the number of unread whispers for each conversation.</summary>
    private static IEnumerable<byte> CountNewWhispers(Player player) =>
        player.InGame(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs.Values.Select(room => room.a_btNew).ToList());
}
