using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class SmithyChatScenarios : SmithyVisit
{
    [Theory]
    [InlineData("Is it", null)]
    [InlineData("", null)]
    [InlineData("Is it", "channelTab")]
    [InlineData("", "channelTab")]
    [InlineData(null, "channelTab")]
    public void Typing_a_chat_line_in_the_smithy_starts_no_reinforcement(string? begun, string? tab)
    {
        Write(begun);
        if (tab != null)
        {
            Player.Tap(tab);
        }
        else
        {
            KQ_ChattingMGR.a_inst.ReceiveWhisper(
                new()
                {
                    lSender = 77,
                    strSenderName = "Bo",
                    strText = "psst",
                }
            );
        }
        Player.Step(3);
        Player.Type(" worth it?");
        Assert.Equal(
            $"{begun} worth it?",
            Player.Ask(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.m_vChatInput.Text)
        );
        Player.Press(Key.Enter);
        Player.Step(20);
        Assert.True(Player.Hides("text_key_ui_ask_reinforce0"));
    }

    [Theory]
    [InlineData("words")]
    [InlineData("wanted")]
    [InlineData(null)]
    public void Escape_returns_the_keys_to_the_smithy_and_keeps_an_unfinished_chat_line(string? line)
    {
        Write(null);
        if (line != "words")
            Player.Tap("whisperTab");
        if (line == "wanted")
            Player.Tap("newWhisper");
        if (line != null)
        {
            Player.Tap($"popup_chat/{line}");
            Player.Type("Is it");
        }

        Player.Press(Key.Escape);
        Player.Step(20);
        if (line != null)
            Assert.Equal("Is it", Player.Find($"popup_chat/{line}")?.Get<TextField>()!.Text);
        Player.Press(Key.Enter);
        Player.WaitForText("Reinforce this item?");
    }

    [Fact]
    public void A_whisper_opened_in_the_smithy_can_be_replied_to_at_once()
    {
        Write(null);
        KQ_ChattingMGR.a_inst.ReceiveWhisper(
            new()
            {
                lSender = 77,
                strSenderName = "Bo",
                strText = "psst",
            }
        );
        Player.TapInRow("psst");
        Player.WaitForText("No messages yet.");
        Player.Idle().Type("lips");
        Assert.Equal("lips", Player.TextOf("popup_chat/words"));
    }

    [Theory]
    [InlineData("Is it")]
    [InlineData(null)]
    public void Enter_starts_no_reinforcement_while_the_whispers_are_open(string? begun)
    {
        Write(begun);
        Player.Tap("whisperTab");
        Player.Step(3);
        Player.Press(Key.Enter);
        Player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.m_vPopupWhisperInvite.Active);
        Assert.True(Player.Hides("text_key_ui_ask_reinforce0"));
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("pad")]
    public void Back_closes_the_list_of_chat_recipients_before_it_leaves_the_smithy(string way)
    {
        Write(null);
        if (way == "mouse")
        {
            Player.Tap("popup_chat/group");
        }
        else
        {
            Player.FocusedControl = Player.Widget("popup_chat/group");
            Player.Press(Key.PadSouth);
        }

        Player.Step(3);
        Assert.True(Player.CanTap("popup_chat/toWorld"));
        Player.Press(way == "mouse" ? Key.Escape : Key.PadEast);
        Player.Wait(0.5f);
        Assert.Equal((false, true), (Player.CanTap("popup_chat/toWorld"), Player.CanTap("popup_chat/group")));
    }

    private void Write(string? line)
    {
        Begin([new(legend, 10)], (_, ledger) => Array.ForEach([ticket_B, ticket_C], ticket => ledger.Pay(ticket, 20)));
        Open("reinforce", 0);
        if (line == null)
            return;
        Player.Tap("popup_chat/words");
        Player.Type(line);
    }
}
