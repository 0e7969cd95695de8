namespace Orvane.Game.Tests;

/// <summary>Tests the chat lines about the bosses of the trials.</summary>
public sealed class TrialNoticeTests : IDisposable
{
    private readonly AccountClient client = new();

    public TrialNoticeTests() => Localization.Language = "English";

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_boss_of_a_channel_is_announced_only_once()
    {
        const int otherTrial = 1010201;

        // The service sends the number of a room. Its last digits are the channel that players see.
        const int channel23 = 100023;

        // The service announces the same boss twice, and then one in another trial.
        AnnounceBoss(StageIds.Trial, channel23);
        AnnounceBoss(StageIds.Trial, channel23);
        AnnounceBoss(otherTrial, channel: 1);

        Assert.Equal(
            ["New boss in Field of Valour, channel 23 (Very easy)!", "New boss in Snows of Valour, channel 1 (Easy)!"],
            ChatLines
        );
    }

    [Fact]
    public void When_a_boss_has_gone_the_chat_says_once_where_it_was()
    {
        AnnounceBoss(StageIds.Trial, channel: 1);

        AnnounceThatBossHasGone();
        AnnounceThatBossHasGone();

        Assert.Equal(
            [
                "New boss in Field of Valour, channel 1 (Very easy)!",
                "Boss gone from Field of Valour, channel 1 (Very easy).",
            ],
            ChatLines
        );
    }

    [Fact]
    public void If_no_boss_was_announced_the_chat_does_not_say_that_it_has_gone()
    {
        // This message does not say where the boss was, so the chat could not name the place.
        AnnounceThatBossHasGone();

        Assert.Empty(ChatLines);
    }

    private static IEnumerable<string> ChatLines => KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => line.a_strMSG);

    private static void AnnounceBoss(int stage, int channel) =>
        KQ_UIBase.a_vCurrentUI!.OnCS_BOSSSPAWN_ACK(
            new CS_BOSSSPAWN_ACK
            {
                btAction = 1,
                iMapID = stage,
                iChannel = channel,
            }
        );

    /// <summary>This message does not say where the boss was.</summary>
    private static void AnnounceThatBossHasGone() =>
        KQ_UIBase.a_vCurrentUI!.OnCS_BOSSSPAWN_ACK(new CS_BOSSSPAWN_ACK { btAction = 0 });
}
