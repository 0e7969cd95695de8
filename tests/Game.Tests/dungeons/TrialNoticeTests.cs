namespace Orvane.Game.Tests;

public sealed class TrialNoticeTests : IDisposable
{
    private readonly AccountClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_boss_is_announced_once_per_channel_and_its_departure_names_the_same_channel()
    {
        Localization.Language = "English";
        foreach (
            var (action, map, channel) in new (byte, int, int)[]
            {
                (0, 0, 0),
                (1, StageIds.Trial, 100023),
                (1, StageIds.Trial, 100023),
                (1, 1010201, 1),
                (0, 0, 0),
                (0, 0, 0),
            }
        )
        {
            KQ_UIBase.a_vCurrentUI!.OnCS_BOSSSPAWN_ACK(
                new CS_BOSSSPAWN_ACK
                {
                    btAction = action,
                    iMapID = map,
                    iChannel = channel,
                }
            );
        }

        Assert.Equal(
            [
                "New boss in Field of Valour, channel 23 (Very easy)!",
                "New boss in Snows of Valour, channel 1 (Easy)!",
                "Boss gone from Snows of Valour, channel 1 (Easy).",
            ],
            KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => line.a_strMSG)
        );
    }
}
