using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class SmithyChatScenarios : SmithyVisit
{
    [Theory]
    [InlineData(null)]
    [InlineData("channelTab")]
    public void Enter_after_a_line_that_is_being_written_beside_the_anvil_is_no_order_to_the_smith(string? tab)
    {
        Begin([new(legend, 10)], (_, ledger) => Array.ForEach([ticket_B, ticket_C], ticket => ledger.Pay(ticket, 20)));
        Open("reinforce", 0);
        Player.Tap("popup_chat/words");
        Player.Type("Is it worth it?");
        if (tab != null)
            Player.Tap(tab);
        else
            KQ_ChattingMGR.a_inst.ReceiveWhisper(new() { lSender = 77, strSenderName = "Bo", strText = "psst" });
        Player.Step(3);
        Player.Press(Key.Enter);
        Player.Step(20);
        Assert.False(Player.Shows("Reinforce this item?"));
    }
}
