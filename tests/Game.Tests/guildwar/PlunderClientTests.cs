namespace Orvane.Game.Tests;

public sealed class PlunderClientTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_plunder_result_after_closing_time_is_not_sent_but_still_completes()
    {
        client.Run(client.Account.DoAPI_GUILD_PLUNDER_RESULT(true, 1, 2, 3, client.Completion));
        Assert.Equal(1, client.Completions);
    }

    [Theory]
    [InlineData(
        99,
        1,
        "rank 1 in the Bronze league. You scored 7 battle points. Everyone who took part gets 20 halcons by mail and 40"
    )]
    [InlineData(
        100,
        9,
        "rank 9 in the Master league. You scored 7 battle points. Everyone who took part gets 10 halcons by mail and 20"
    )]
    [InlineData(100, 0, null)]
    public void The_plunder_result_message_shows_the_rewards_for_league_and_rank(int team, int rank, string? line)
    {
        Network.OnCS_PLUNDERRESULT_ACK(
            null,
            new()
            {
                iTeam = team,
                iRank = rank,
                iBattlePoint = 7,
            }
        );
        var lines = KQ_ChattingMGR.a_inst.a_vChatLog.Select(one => one.a_strMSG).ToList();
        Assert.Equal((line == null ? 0 : 1, line != null), (lines.Count, KQ_MailMGR.a_inst.a_bNewMail));
        Assert.All(lines, one => Assert.Contains(line!, one));
    }

    [Fact]
    public void Cores_missing_from_the_plunder_overview_count_as_standing_since_the_start()
    {
        var overview = new CS_GUILDBATTLEINFO_ACK
        {
            lstGuildNo = [4, 5],
            lstAtkCount = [2, 1],
            lstDefCount = [1, 1],
            lstSecond = [-9],
            nPassSecond = 70,
        };
        Assert.Equal(
            [(2, 1, -9), (0, 0, 70), (0, 0, 70)],
            new[] { 4, 5, 6 }.Select(side => Plunder.BattleOf(overview, side))
        );
    }
}
