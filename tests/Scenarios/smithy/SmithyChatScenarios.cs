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

    private string ChatInput => Player.Ask(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.m_vChatInput.Text);

    [Theory]
    [InlineData("")]
    [InlineData("Is it")]
    public void A_whisper_that_arrives_does_not_interrupt_typing(string begunLine)
    {
        OpenReinforcement();
        BeginChatLine(begunLine);

        ReceiveWhisper("psst");
        Player.Step(3);

        AssertPlayerCanTypeAndSend(" worth it?", wholeLine: $"{begunLine} worth it?");
    }

    [Theory]
    [InlineData("")]
    [InlineData("Is it")]
    public void The_player_can_type_on_in_another_chat_tab(string begunLine)
    {
        OpenReinforcement();
        BeginChatLine(begunLine);

        Player.Tap("channelTab");
        Player.Step(3);

        AssertPlayerCanTypeAndSend(" worth it?", wholeLine: $"{begunLine} worth it?");
    }

    [Fact]
    public void The_player_can_type_at_once_after_selecting_a_chat_tab()
    {
        OpenReinforcement();

        Player.Tap("channelTab");
        Player.Step(3);

        AssertPlayerCanTypeAndSend("Is it worth it?", wholeLine: "Is it worth it?");
    }

    [Fact]
    public void Escape_returns_the_keys_to_the_smithy_and_keeps_an_unfinished_chat_line()
    {
        OpenReinforcement();
        BeginChatLine("Is it");

        Player.Press(Key.Escape);
        Player.Step(20);

        Assert.Equal("Is it", ChatInput);
        AssertEnterReinforces();
    }

    [Fact]
    public void Escape_returns_the_keys_to_the_smithy_and_keeps_the_name_of_a_whispers_receiver()
    {
        OpenReinforcement();
        Player.Tap("whisperTab");
        Player.Tap("newWhisper");
        Player.Tap("popup_chat/wanted");
        Player.Type("Bo");

        Player.Press(Key.Escape);
        Player.Step(20);

        Assert.Equal("Bo", Player.Widget("popup_chat/wanted").Get<TextField>()!.Text);
        AssertEnterReinforces();
    }

    [Fact]
    public void Escape_returns_the_keys_from_the_list_of_whispers_to_the_smithy()
    {
        OpenReinforcement();
        Player.Tap("whisperTab");

        Player.Press(Key.Escape);
        Player.Step(20);

        AssertEnterReinforces();
    }

    [Fact]
    public void A_whisper_opened_in_the_smithy_can_be_replied_to_at_once()
    {
        OpenReinforcement();
        ReceiveWhisper("psst");

        // Open the whisper. The game has saved no earlier messages of this player.
        Player.TapInRow("psst");
        Player.WaitForText("No messages yet.");
        Player.Idle().Type("What is it?");

        Assert.Equal("What is it?", Player.TextOf("popup_chat/words"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("Is it")]
    public void In_the_list_of_whispers_Enter_begins_a_new_one_instead_of_a_reinforcement(string begunLine)
    {
        OpenReinforcement();
        if (begunLine != "")
            BeginChatLine(begunLine);
        Player.Tap("whisperTab");
        Player.Step(3);

        Player.Press(Key.Enter);

        Player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.m_vPopupWhisperInvite.Active);
        Assert.True(Player.Hides(ReinforceQuestion));
    }

    [Fact]
    public void Escape_closes_the_list_of_chat_recipients_before_it_leaves_the_smithy()
    {
        OpenReinforcement();
        Player.Tap("popup_chat/group");

        // The first press closes only the list. The smithy and its chat stay open.
        AssertRecipientsClose(Key.Escape);
    }

    [Fact]
    public void The_gamepads_B_button_closes_the_list_of_chat_recipients_before_it_leaves_the_smithy()
    {
        OpenReinforcement();
        Player.PressByKeys(Player.Widget("popup_chat/group"), Key.PadSouth);

        // The first press closes only the list. The smithy and its chat stay open.
        AssertRecipientsClose(Key.PadEast);
    }

    private void OpenReinforcement()
    {
        var item = new BagItem(legend, Level: 10);
        Begin([item], (_, ledger) =>
        {
            ledger.Pay(ticket_B, 20);
            ledger.Pay(ticket_C, 20);
        });
        Open("reinforce", item);
    }

    private void BeginChatLine(string line)
    {
        Player.Tap("popup_chat/words");
        Player.Type(line);
    }

    private static void ReceiveWhisper(string text) =>
        KQ_ChattingMGR.a_inst.ReceiveWhisper(
            new()
            {
                lSender = 77,
                strSenderName = "Bo",
                strText = text,
            }
        );

    /// <summary>Types the rest of a line and sends it. Enter must not start a reinforcement.</summary>
    private void AssertPlayerCanTypeAndSend(string rest, string wholeLine)
    {
        Player.Type(rest);
        Assert.Equal(wholeLine, ChatInput);
        Player.Press(Key.Enter);
        Player.Step(20);
        Assert.True(Player.Hides(ReinforceQuestion));
    }

    private void AssertEnterReinforces()
    {
        Player.Press(Key.Enter);
        Player.WaitForText("Reinforce this item?");
    }

    private void AssertRecipientsClose(Key back)
    {
        Player.Step(3);
        Assert.True(Player.CanTap("popup_chat/toWorld"));

        Player.Press(back);
        Player.Wait(0.5f);

        Assert.False(Player.CanTap("popup_chat/toWorld"));
        Assert.True(Player.CanTap("popup_chat/group"));
    }
}
