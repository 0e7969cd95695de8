using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests which tab of the guild hall opens, and that selections in the war tab are kept.</summary>
public sealed class GuildWarSelectionScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>In a plunder, guilds attack each other. The war tab lists the guilds that can be attacked.</summary>
    [Fact]
    public void The_selected_target_guild_stays_selected_after_a_reconnect()
    {
        const string OwnGuild = "Iron Crown";
        var ada = scenario.StartGuildMember("Ada", OwnGuild).OpenWarTab();
        scenario.AdvanceClockTo(18);
        ada.WaitForText("Ember Pact");

        // Select the last guild, because the first one is selected anyway.
        string lastTarget = GetListedGuilds(ada).Last(guild => guild != OwnGuild);
        ada.TapInRow(lastTarget);
        Assert.Equal(lastTarget, GetSelectedGuild(ada));

        // After the reconnect, the game loads the guild again, and fills the list again.
        scenario.ReconnectGuildChat(ada);

        Assert.Equal(lastTarget, GetSelectedGuild(ada));
    }

    /// <summary>The war tab also ranks the guilds that fight for a territory.</summary>
    [Fact]
    public void The_open_ranking_page_stays_open_after_a_reconnect_or_a_visit_to_another_tab()
    {
        const int FirstRankOfSecondPage = 21;

        // There are enough guilds for two pages of twenty.
        scenario.InService(service => RankGuilds(service, count: 25, pointsOfFirst: 900_000));
        var ada = scenario.StartGuildMember("Ada", "Iron Crown").OpenWarTab();
        ada.Tap("nextPage");
        Assert.Equal(FirstRankOfSecondPage, GetFirstRank());

        // After the reconnect, the game loads the guild again, and fills the ranking again.
        scenario.ReconnectGuildChat(ada);

        Assert.Equal(FirstRankOfSecondPage, GetFirstRank());

        // Look at the guild's board, and come back.
        ada.Tap("boardTab");
        ada.WaitUntilIdle().Tap("warTab");
        Assert.Equal(FirstRankOfSecondPage, GetFirstRank());

        int GetFirstRank() =>
            ada.WaitUntilIdle().Widget("guilds").FindAll<KQ_GuildListItemCtrl>()[0].a_vGuildTerriRankingData!.a_iRank;
    }

    /// <summary>A button in town leads to the war tab. The herald leads to the first tab.</summary>
    [Fact]
    public void The_herald_opens_the_first_tab_even_if_the_player_has_visited_the_war_tab_before()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown").OpenWarTab();
        ada.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();

        ada.Town.MoveToNPC(KQ_ContentsMoveNPCType.guild);

        ada.WaitForScene(KQ_Constant.m_strSceneGuild).WaitUntilIdle();
        var openTab = ada.InGame(() => KQ_GuildUI.Current!.a_vCurrView!.a_eInnerFrame);
        Assert.Equal(KQ_GuildInnerFrameKind.Management, openTab);
    }

    private static IEnumerable<string> GetListedGuilds(Player player) => GetTargetRows(player).Select(NameOf);

    private static string GetSelectedGuild(Player player) =>
        NameOf(
            GetTargetRows(player).Single(row => row.GetActiveOBJ(KQ_GuildListItemCtrl.KQ_GameObj.select_mark)!.Active)
        );

    private static IEnumerable<KQ_GuildListItemCtrl> GetTargetRows(Player player) =>
        player.WaitUntilIdle().Widget("sides").FindAll<KQ_GuildListItemCtrl>();

    private static string NameOf(KQ_GuildListItemCtrl row) => row.a_vGuildPlunderDailyRankData!.a_strGuildName;

    /// <summary>Creates guilds named Foe1, Foe2 and so on, which have these ranks in the first territory.</summary>
    internal static void RankGuilds(LocalService service, int count, int pointsOfFirst)
    {
        const int FirstTerritory = 1;
        for (int rank = 1; rank <= count; rank++)
        {
            long master = Veterans.CreatePlayer(service, $"Rival{rank}", level: 1, $"rival{rank}").Account;
            int guild = Guilds.JoinOrCreate(service, master, $"Foe{rank}").Id;
            WarStandings.AddBattle(service, guild, master, FirstTerritory, pointsOfFirst - rank);
        }
    }
}
