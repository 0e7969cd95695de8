namespace Orvane.Game.Tests;

/// <summary>Tests what a player learns about a plunder outside of it.</summary>
public sealed class PlunderClientTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_plunder_result_after_closing_time_is_not_sent_but_the_player_can_go_on()
    {
        // After the start of the game, no plunder is open.
        client.Run(
            client.Account.DoAPI_GUILD_PLUNDER_RESULT(
                bSuccess: true,
                lTerritoryPoint: 1,
                lPlunderPoint: 2,
                lBattlePoint: 3,
                client.Completion
            )
        );

        Assert.Empty(client.Requests);

        // The screen that waits for the result is told that the call has ended.
        Assert.Equal(1, client.Completions);
    }

    /// <summary>All teams up to 99 play in the bronze league. Number 100 stands for the master league.</summary>
    [Theory]
    [InlineData(99, 1, "rank 1 in the Bronze league", "20 halcons by mail and 40")]
    [InlineData(100, 9, "rank 9 in the Master league", "10 halcons by mail and 20")]
    public void The_plunder_result_message_shows_the_rewards_for_league_and_rank(
        int team,
        int rank,
        string expectedRank,
        string expectedReward
    )
    {
        ReceiveResult(team, rank);

        // The player has scored 7 points in each of these results.
        var line = Assert.Single(KQ_ChattingMGR.a_inst.a_vChatLog).a_strMSG;
        Assert.Contains($"{expectedRank}. You scored 7 battle points.", line);
        Assert.Contains($"Everyone who took part gets {expectedReward}", line);
        Assert.True(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void A_guild_without_a_rank_gets_no_message_and_no_mail()
    {
        // Ranks are counted from 1, so 0 means that the guild has none.
        ReceiveResult(team: 100, rank: 0);

        Assert.Empty(KQ_ChattingMGR.a_inst.a_vChatLog);
        Assert.False(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void Cores_missing_from_the_plunder_overview_count_as_standing_since_the_start()
    {
        const int complete = 4;
        const int incomplete = 5;
        const int missing = 6;

        // The first core is back in nine seconds, and the second one has no time. The plunder began 70 seconds ago.
        var overview = new CS_GUILDBATTLEINFO_ACK
        {
            lstGuildNo = [complete, incomplete],
            lstAtkCount = [2, 1],
            lstDefCount = [1, 1],
            lstSecond = [-9],
            nPassSecond = 70,
        };

        Assert.Equal((Attackers: 2, Defenders: 1, Seconds: -9), Plunder.BattleOf(overview, complete));

        var withoutData = (Attackers: 0, Defenders: 0, Seconds: 70);
        Assert.Equal(withoutData, Plunder.BattleOf(overview, incomplete));
        Assert.Equal(withoutData, Plunder.BattleOf(overview, missing));
    }

    private static void ReceiveResult(int team, int rank) =>
        Network.OnCS_PLUNDERRESULT_ACK(
            null,
            new()
            {
                iTeam = team,
                iRank = rank,
                iBattlePoint = 7,
            }
        );
}
