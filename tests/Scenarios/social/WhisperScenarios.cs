namespace Orvane.Scenarios;

/// <summary>
/// Tests whispers, which are chat lines to a single player. The tab for whispers lists a conversation for each player.
/// </summary>
public sealed class WhisperScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// A whisper is a chat line to a single player. The chat window lists a conversation for each player.
    /// </summary>
    [Fact]
    public void Whispers_are_kept_for_offline_players_who_can_read_answer_and_delete_them()
    {
        // While Bo is offline, Ada writes more than fits into one page.
        const int PageSize = 20;
        string[] whispersOfAda = [.. Enumerable.Range(1, PageSize + 3).Select(number => $"word {number}")];
        scenario.Quit(StartInTown("Bo"));
        var ada = StartInTown("Ada");
        OpenWhispers(ada, "bo");
        ada.WaitForText("Whispers with Bo");
        foreach (string whisper in whispersOfAda)
        {
            scenario.Advance(TimeSpan.FromSeconds(2));
            ada.Say(whisper);
            ada.WaitFor(() => ada.ChatLines.Contains(whisper));
        }

        // A day later, Bo finds them. The conversation begins with the last page.
        var cy = StartInTown("Cy");
        scenario.Advance(TimeSpan.FromHours(25));
        var bo = scenario.Start("Bo").ReturnToTown();
        Assert.NotNull(bo.Find("unread"));
        bo.Tap("chat");
        bo.WaitAndTap("whisperTab");
        bo.WaitForText("1d 1h ago");
        bo.Picture("conversations");
        bo.TapInRow(whispersOfAda[^1]);
        bo.WaitFor(() => bo.ChatLines.Count == PageSize);
        Assert.All(bo.ChatItems, item => Assert.Equal("1d 1h ago", item.m_vDateTime.Text));

        // Meanwhile Cy whispers to Bo too. His line must stay out of this conversation.
        OpenWhispers(cy, "Bo");
        cy.Say("psst");
        bo.WaitFor(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs.Count == 2);

        // Bo answers, and Ada replies. The whispers are in order, also after Bo has loaded the earlier page.
        bo.Say("I am back");
        ada.WaitFor(() => ada.ChatLines.Contains("I am back"));
        ada.Say("at last");
        bo.WaitFor(() => bo.ChatLines.Contains("at last"));
        bo.Picture("conversation");
        bo.Widget("scroll").Get<ScrollView>()!.ResetToStart();
        bo.WaitAndTap("earlier");
        bo.WaitFor(() => bo.ChatLines.Count == whispersOfAda.Length + 2);
        Assert.Equal([.. whispersOfAda, "I am back", "at last"], bo.ChatLines);
        var ownItem = Assert.Single(bo.ChatItems, item => item.m_vMyNickName.Owner.Active);
        Assert.Equal("I am back", ownItem.m_vChatItem.PlainText);

        // In the list of conversations, only Cy's line counts as new.
        bo.Tap("leave");
        bo.WaitForText("psst");
        Assert.Equal([0, 1], CountNewWhispers(bo));

        // Delete the conversation with Ada, and open the other one.
        bo.TapInRow("at last", "delete");
        bo.Answer("text_key_ui_whisper_delete_check", "text_key_ui_ok");
        bo.Wait(0.5f);
        bo.TapInRow("psst");
        bo.WaitFor(() => bo.ChatLines is ["psst"]);

        // Above a conversation is a bar with the other player's name, which the tab for all lines doesn't have.
        Assert.NotNull(bo.Find("partnerBar"));
        Assert.NotNull(bo.Find("headroom"));
        bo.Tap("leave");
        bo.WaitForText("psst");
        bo.Tap("allTab");
        Assert.Null(bo.Find("partnerBar"));
        Assert.Null(bo.Find("headroom"));

        // After a restart, the deleted conversation is still gone.
        bo = scenario.Restart(bo).ReturnToTown();
        Assert.Single(CountNewWhispers(bo));
    }

    /// <summary>A whisper is a chat line to a single player.</summary>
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
        bo = scenario.Restart(bo).ReturnToTown();
        Assert.Equal([0], CountNewWhispers(bo));
    }

    /// <summary>The game must not take the whisper for the one that it has blocked.</summary>
    [Fact]
    public void A_sent_whisper_appears_under_its_recipient_even_if_the_same_text_was_blocked_before()
    {
        StartInTown("Bo");
        StartInTown("Cy");
        var ada = StartInTown("Ada");

        // Five whispers to Bo are the limit, so the game blocks the sixth one.
        OpenWhispers(ada, "Bo");
        for (int number = 1; number <= 5; number++)
            ada.Say($"word {number}");
        var window = ada.Town.a_vChattingCTRL!;
        window.SendWhisper(window.a_vSelcetWhisperRoom!, "hello");
        ada.WaitForText("You're sending messages too fast.");
        ada.Town.CloseChattingCTRL();
        ada.WaitLong(6);

        OpenWhispers(ada, "Cy");
        ada.Say("hello");

        ada.WaitFor(() => ada.ChatLines.Contains("hello"));
    }

    /// <summary>
    /// A whisper is a chat line to a single player. When one arrives, the chat window switches to the list of whispers.
    /// </summary>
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
        WaitForListOfWhispers(ada);
    }

    /// <summary>
    /// A whisper is a chat line to a single player. When one arrives, the chat window switches to the list of whispers.
    /// </summary>
    [Fact]
    public void An_incoming_whisper_does_not_interrupt_a_player_who_is_writing()
    {
        var bo = StartInTown("Bo");
        var ada = StartInTown("Ada");
        ada.OpenChat();
        ada.Say("first");

        bo.Whisper(ada, "psst");
        ada.WaitFor(() => ada.HasRead("psst"));
        ada.Wait(1);
        ada.Say("second");
        bo.WaitFor(() => bo.HasRead("second"));

        // The chat still shows the lines of the channel, and not the list of whispers.
        Assert.False(ada.CanTap("newWhisper"));
        ada.Wait(3);
        Assert.False(ada.CanTap("newWhisper"));

        // When Ada has written nothing for some seconds, the window switches to the list of whispers.
        WaitForListOfWhispers(ada);
    }

    /// <summary>A whisper is a chat line to a single player.</summary>
    [Fact]
    public void An_open_list_of_whispers_updates_its_times()
    {
        var ada = StartInTown("Ada");
        var bo = StartInTown("Bo");
        bo.Whisper(ada, "psst");
        ada.WaitFor(() => ada.HasRead("psst"));

        // Ada opens the list of whispers, and leaves it open.
        ada.Tap("chat");
        ada.WaitAndTap("whisperTab");
        ada.WaitForText("Just now");

        scenario.Advance(TimeSpan.FromMinutes(5));

        ada.WaitForText("5m ago");

        // The whisper is new until Ada opens it.
        Assert.True(ada.Ask(KQ_ChattingMGR.a_inst.GetWhisperNewCheck));
        ada.TapInRow("psst");
        ada.WaitFor(() => ada.ChatLines is ["psst"]);
        Assert.False(ada.Ask(KQ_ChattingMGR.a_inst.GetWhisperNewCheck));
    }

    /// <summary>A whisper is a chat line to a single player.</summary>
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

    /// <summary>Waits for the list of conversations, which has a button for a new one.</summary>
    private static void WaitForListOfWhispers(Player player) => player.WaitFor(() => player.CanTap("newWhisper"));

    /// <summary>Opens the chat window, and in it a new conversation with this player.</summary>
    private static void OpenWhispers(Player player, string nickname)
    {
        player.OpenChat();
        player.OpenWhispersWith(nickname);
        player.WaitForText("No messages yet.");
    }

    /// <summary>Returns the number of unread whispers for each conversation.</summary>
    private static IEnumerable<byte> CountNewWhispers(Player player) =>
        player.Ask(() => KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs.Values.Select(room => room.a_btNew).ToList());
}
