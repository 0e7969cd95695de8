using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests that selections in the war tab are kept when the guild session disconnects.</summary>
public sealed class GuildWarSelectionScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_selected_target_guild_stays_selected_after_a_reconnect()
    {
        var ada = Enter("Iron Crown");
        scenario.AdvanceTo(18);
        ada.WaitForText("Ember Pact");
        var rows = ada.Idle().Widget("sides").FindAll<KQ_GuildListItemCtrl>();
        string[] names = [.. rows.Select(row => row.a_vGuildPlunderDailyRankData!.a_strGuildName)];
        string last = names.Last(name => name != "Iron Crown");
        ada.TapInRow(last);
        Assert.Equal(last, Chosen());
        CutSession(ada);
        Assert.Equal(last, Chosen());

        string Chosen() =>
            ada.Idle()
                .Widget("sides")
                .FindAll<KQ_GuildListItemCtrl>()
                .Single(row => row.GetActiveOBJ(KQ_GuildListItemCtrl.KQ_GameObj.select_mark)!.Active)
                .a_vGuildPlunderDailyRankData!.a_strGuildName;
    }

    [Fact]
    public void The_open_ranking_page_stays_open_after_a_reconnect()
    {
        scenario.InService(service =>
        {
            for (int rank = 1; rank <= 25; rank++)
            {
                long owner = Veterans.CreatePlayer(service, $"Rival{rank}", 1, $"rival{rank}").Account;
                WarStandings.AddBattle(
                    service,
                    Guilds.JoinOrCreate(service, owner, $"Foe{rank}").Id,
                    owner,
                    1,
                    900000 - rank
                );
            }
        });
        var ada = Enter("Iron Crown");
        ada.Tap("nextPage");
        int first = First();
        Assert.Equal(21, first);
        CutSession(ada);
        Assert.Equal(21, First());

        int First() => ada.Idle().Widget("guilds").FindAll<KQ_GuildListItemCtrl>()[0].a_vGuildTerriRankingData!.a_iRank;
    }

    private void CutSession(Player player)
    {
        var guild = player.Account.a_vGuild;
        scenario.Service.RoomServer.Disconnect(player.Account.a_lSerialNO, GROUP_TYPE.CHAT_GUILD);
        player.WaitFor(() => !player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD) && player.Account.a_vGuild != guild);
        player.Idle().Wait(1);
    }

    private Player Enter(string guild)
    {
        var player = scenario.StartInTown("Ada", 30, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, guild)
        );
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        player.TapSideButton("territory");
        player.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        return player.Idle();
    }
}
