using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the chat beside the reinforcement panel. Enter belongs to the chat while the player types there. Otherwise it
/// starts a reinforcement, which begins with a question.
/// </summary>
public sealed class SmithyChatScenarios : SmithyVisit
{
    private const string ReinforceQuestion = "text_key_ui_ask_reinforce0";

    private bool IsRecipientListOpen => Player.CanTap("popup_chat/toWorld");

    /// <summary>When a whisper arrives, the chat usually shows the list of whispers.</summary>
    [Fact]
    public void Whispers_that_arrive_do_not_interrupt_a_player_who_types_in_the_smithys_chat()
    {
        OpenReinforcementWithChat();
        ClickChatField();

        // One whisper arrives before the player has typed anything, and another one in the middle of the line.
        ReceiveWhisper("psst");
        Player.Step(3);
        Player.Type("Is it");
        ReceiveWhisper("hello?");
        Player.Step(3);
        Player.Type(" worth it?");

        Assert.Equal("Is it worth it?", Player.ChatDraft);
        AssertEnterDoesNotReinforce();
    }

    [Fact]
    public void The_player_can_type_on_after_switching_the_chat_tab()
    {
        OpenReinforcementWithChat();
        ClickChatField();

        // Switch tabs before typing anything, and again in the middle of the line.
        Player.Tap("channelTab");
        Player.Tap("allTab");
        Player.Step(3);
        Player.Type("Is it");
        Player.Tap("channelTab");
        Player.Step(3);
        Player.Type(" worth it?");

        Assert.Equal("Is it worth it?", Player.ChatDraft);
        AssertEnterDoesNotReinforce();
    }

    [Fact]
    public void The_player_can_type_at_once_after_selecting_a_chat_tab()
    {
        OpenReinforcementWithChat();

        Player.Tap("channelTab");
        Player.Step(3);
        Player.Type("Is it worth it?");

        Assert.Equal("Is it worth it?", Player.ChatDraft);
        AssertEnterDoesNotReinforce();
    }

    [Fact]
    public void After_Escape_in_the_chat_Enter_reinforces_an_item_again_and_the_unfinished_line_stays()
    {
        OpenReinforcementWithChat();
        ClickChatField();
        Player.Type("Is it");

        Player.Press(Key.Escape);
        Player.Step(20);
        Assert.Equal("Is it", Player.ChatDraft);

        Player.Press(Key.Enter);
        Player.WaitForText("Reinforce this item?");
    }

    [Fact]
    public void After_Escape_in_the_search_for_a_player_Enter_reinforces_an_item_again_and_the_typed_name_stays()
    {
        OpenReinforcementWithChat();

        // Begin a whisper, for which the player has to search for the receiver.
        Player.Tap("whisperTab");
        Player.Tap("newWhisper");
        Player.Tap("popup_chat/wanted");
        Player.Type("Bo");

        Player.Press(Key.Escape);
        Player.Step(20);
        Assert.Equal("Bo", Player.Widget("popup_chat/wanted").Get<TextField>()!.Text);

        Player.Press(Key.Enter);
        Player.WaitForText("Reinforce this item?");
    }

    [Fact]
    public void After_Escape_in_the_list_of_whispers_Enter_reinforces_an_item_again()
    {
        OpenReinforcementWithChat();
        Player.Tap("whisperTab");

        Player.Press(Key.Escape);
        Player.Step(20);

        Player.Press(Key.Enter);
        Player.WaitForText("Reinforce this item?");
    }

    [Fact]
    public void A_whisper_opened_in_the_smithy_can_be_replied_to_without_clicking_the_input_field()
    {
        OpenReinforcementWithChat();
        ReceiveWhisper("psst");

        // Open the whisper, and wait until the game has looked for earlier ones. There are none.
        Player.TapInRow("psst");
        Player.WaitForText("No messages yet.");
        Player.WaitUntilIdle();
        Player.Type("What is it?");

        Assert.Equal("What is it?", Player.ChatDraft);
    }

    [Fact]
    public void In_the_list_of_whispers_Enter_begins_a_new_one_instead_of_a_reinforcement()
    {
        OpenReinforcementWithChat();

        Player.Tap("whisperTab");
        Player.Step(3);
        Player.Press(Key.Enter);

        // A new whisper begins with the search for its receiver.
        WaitForSearchForReceiver();
        Assert.True(Player.IsTextAbsent(ReinforceQuestion));
    }

    /// <summary>With an unfinished line in the input field, Enter would usually send it.</summary>
    [Fact]
    public void In_the_list_of_whispers_Enter_begins_a_new_one_even_if_another_chat_tab_has_an_unfinished_line()
    {
        OpenReinforcementWithChat();
        ClickChatField();
        Player.Type("Is it");

        Player.Tap("whisperTab");
        Player.Step(3);
        Player.Press(Key.Enter);

        WaitForSearchForReceiver();
        Assert.True(Player.IsTextAbsent(ReinforceQuestion));
    }

    /// <summary>Without an open list, both keys leave the smithy.</summary>
    [Fact]
    public void Escape_and_the_gamepads_B_button_close_only_the_list_of_chat_recipients()
    {
        const string chatButtonThatOpensList = "popup_chat/group";
        OpenReinforcementWithChat();

        Player.Tap(chatButtonThatOpensList);
        Player.Step(3);
        Assert.True(IsRecipientListOpen);
        Player.Press(Key.Escape);
        AssertOnlyListIsClosed();

        // Open the list again with the gamepad's A button, and close it with B.
        Player.FocusAndPress(Player.Widget(chatButtonThatOpensList), Key.PadSouth);
        Player.Step(3);
        Assert.True(IsRecipientListOpen);
        Player.Press(Key.PadEast);
        AssertOnlyListIsClosed();

        void AssertOnlyListIsClosed()
        {
            Player.Wait(0.5f);
            Assert.False(IsRecipientListOpen);
            Assert.True(Player.CanTap(chatButtonThatOpensList));
        }
    }

    [Fact]
    public void Leaving_the_reinforcement_panel_closes_its_chat_even_during_the_search_for_a_player()
    {
        OpenReinforcementWithChat();
        Assert.True(Player.CanTap("popup_chat/send"));

        Player.Tap("whisperTab");
        Player.WaitAndTap("newWhisper");
        Player.Tap("tab_reinforce/leave");
        Player.WaitForInventory();

        Assert.Null(Player.Find("popup_chat"));
    }

    private void OpenReinforcementWithChat()
    {
        var item = new BagItem(legend, Level: 10);
        StartWithItems([item], prepare: (_, ledger) =>
        {
            ledger.Grant(ticket_B, 20);
            ledger.Grant(ticket_C, 20);
        });
        OpenSmithy(ReinforceButton, item);
    }

    private void ClickChatField() => Player.Tap("popup_chat/words");

    private static void ReceiveWhisper(string text) =>
        KQ_ChattingMGR.a_inst.ReceiveWhisper(
            new()
            {
                lSender = 77,
                strSenderName = "Bo",
                strText = text,
            }
        );

    private void WaitForSearchForReceiver() =>
        Player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.m_vPopupWhisperInvite.Active);

    private void AssertEnterDoesNotReinforce()
    {
        Player.Press(Key.Enter);
        Player.Step(20);
        Assert.True(Player.IsTextAbsent(ReinforceQuestion));
    }
}
