namespace Orvane.Game.Tests;

/// <summary>Tests what a player learns about a plunder outside of it.</summary>
public sealed class PlunderClientTests : IDisposable
{
    // All teams below number 100 play in the bronze league. Number 100 stands for the master league.
    private const int TeamOfBronzeLeague = 99;
    private const int TeamOfMasterLeague = 100;

    private const int GuildWithoutTime = 5;
    private const int UnlistedGuild = 6;

    private readonly AccountClient client = new();

    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    public void Dispose() => client.Dispose();

    [Fact]
    public void If_the_plunder_closes_before_a_result_is_sent_the_player_can_still_leave_the_stage()
    {
        // The plunder has closed, and the territory war goes on.
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Territory;

        client.Run(
            client.Account.DoAPI_GUILD_PLUNDER_RESULT(
                bSuccess: true,
                lTerritoryPoint: 1,
                lPlunderPoint: 2,
                lBattlePoint: 3,
                client.CountedCallback
            )
        );

        // After the end of a plunder, the game does not send any results.
        Assert.Empty(client.Requests);

        // The stage waits for this callback before the player can leave.
        Assert.Equal(1, client.CallbackRuns);
    }

    /// <summary>
    /// The expected values are from the game's table of rewards, which has five ranks for each league. Lower ranks get
    /// as much as the fifth.
    /// </summary>
    [Theory]
    [InlineData(TeamOfBronzeLeague, 1, "rank 1 in the Bronze league", "20 halcons by mail and 40 plunder points")]
    [InlineData(TeamOfMasterLeague, 9, "rank 9 in the Master league", "10 halcons by mail and 20 plunder points")]
    public void The_chat_reports_rank_and_rewards_of_the_guild_after_a_plunder(
        int team,
        int rank,
        string expectedRank,
        string expectedReward
    )
    {
        ReceiveResult(team, rank, battlePoints: 7);

        string line = Assert.Single(KQ_ChattingMGR.a_inst.a_vChatLog).a_strMSG;
        Assert.Contains(expectedRank, line);
        Assert.Contains("You scored 7 battle points", line);
        Assert.Contains($"Everyone who took part gets {expectedReward}", line);
        Assert.True(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void A_guild_without_a_rank_gets_no_message_and_no_mail()
    {
        // Ranks are counted from 1, so 0 means that the guild has none.
        ReceiveResult(TeamOfMasterLeague, rank: 0);

        Assert.Empty(KQ_ChattingMGR.a_inst.a_vChatLog);
        Assert.False(KQ_MailMGR.a_inst.a_bNewMail);
    }

    [Fact]
    public void The_plunder_overview_says_how_many_players_fight_at_a_core_and_how_long_it_has_been_standing()
    {
        const int guild = 4;
        const int guildWithDestroyedCore = 7;
        var overview = new CS_GUILDBATTLEINFO_ACK
        {
            lstGuildNo = [guild, guildWithDestroyedCore],
            lstAtkCount = [2, 0],
            lstDefCount = [1, 0],
            lstSecond = [50, -9],
        };

        var battle = Plunder.BattleOf(overview, guild);

        Assert.Equal(2, battle.Attackers);
        Assert.Equal(1, battle.Defenders);
        Assert.Equal(50, battle.Seconds);

        // A negative time means that the core is back in nine seconds.
        Assert.Equal(-9, Plunder.BattleOf(overview, guildWithDestroyedCore).Seconds);
    }

    /// <summary>
    /// The service sends no data of a core that nobody has attacked. It has been standing since the plunder began.
    /// </summary>
    [Theory]
    [InlineData(GuildWithoutTime)]
    [InlineData(UnlistedGuild)]
    public void A_core_without_complete_data_counts_as_never_attacked(int guild)
    {
        const int secondsSinceBeginning = 70;

        // The only entry has two attackers and a defender, but no time. So it is incomplete, and does not count.
        var overview = new CS_GUILDBATTLEINFO_ACK
        {
            lstGuildNo = [GuildWithoutTime],
            lstAtkCount = [2],
            lstDefCount = [1],
            lstSecond = [],
            nPassSecond = secondsSinceBeginning,
        };

        var battle = Plunder.BattleOf(overview, guild);

        Assert.Equal(0, battle.Attackers);
        Assert.Equal(0, battle.Defenders);
        Assert.Equal(secondsSinceBeginning, battle.Seconds);
    }

    private static void ReceiveResult(int team, int rank, int battlePoints = 0) =>
        Network.OnCS_PLUNDERRESULT_ACK(
            null,
            new()
            {
                iTeam = team,
                iRank = rank,
                iBattlePoint = battlePoints,
            }
        );
}
