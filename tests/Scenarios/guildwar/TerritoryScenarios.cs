using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class TerritoryScenarios
{
    private const string Hall = KQ_Constant.m_strSceneGuild;

    private static KQ_GuildTerritoryMemberMgrCtrl Formation => KQ_GuildUI.Current!.m_vGuildTerritoryMemberPopupCtrl;

    [Fact]
    public void A_territory_battle_with_four_guildmates_is_won_and_rewarded_at_the_weekly_reset()
    {
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var ada = Enter(scenario, "Dawn Patrol", level: 70);
        ada.Picture("tab");
        Assert.Equal(5, KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Count(land => land.Holder != null));
        ada.Tap("landRewards");
        ada.WaitForText("5,000 ~ 10,000");
        ada.Picture("rewards");
        ada.Back();
        ada.Idle().Tap("ready");
        ada.Idle().Picture("formation_empty");
        ada.Tap("mate3");
        ada.Idle().Picture("picker");
        ada.Tap("1");
        ada.Idle().Tap("byRating");
        ada.Idle().Picture("formation");
        long[] party = Party();
        Assert.Equal(4, party.Except([0, ada.Account.a_lSerialNO]).Count());

        var counted = ada.Count(KQ_MissionConditionType.dominion_win);
        var (keys, stones, items) = (
            ada.Account.GetResources(KQ_ResourceType.Territory_key),
            Stones(ada),
            ItemsOf(scenario, ada)
        );
        ada.Tap("startBattle");
        ada.RunTo("stage_keep_1").Wait(2);
        ada.Picture("bridge");
        Assert.Equal(
            [ada.Stage.a_vMainChar],
            ada.Ask(Scenes.FindAll<KQ_CharacterCtrl>).Where(hero => hero.Owner.FindDescendant("fx_aura_own") != null)
        );
        ada.Fight(() => ada.Stage.a_iTerritoryStage == 1).Wait(3);
        ada.Picture("gate");
        ada.Fight(() => ada.Stage.a_iTerritoryStage == 2).Wait(3);
        ada.Picture("tower");
        Assert.All(Enumerable.Range(0, 4), at => Assert.InRange(ada.Stage.GetBotChar(at)!.Owner.Position.Z, -12, 16));
        ada.Fight().Wait(2.5f);
        ada.Picture("won");
        Assert.Equal("Answer", ada.Widget("lobby").Find<Keycap>()?.Sign);
        Assert.False(ada.Stage.a_vMainChar!.Owner.FindDescendant("fx_aura_own")!.Active);

        // The action of the hidden retry button depends on the war's state. Without a war it must send nothing.
        var hidden = ada.Stage.a_vResultUI!.m_vSuccessGroups![(int)KQ_ResultCtrl.eSuccessGroups.btt_retry_stage]!;
        Assert.False(hidden.Active);
        foreach (var state in (KQ_GuildWarState[])[KQ_GuildWarState.Nothing, KQ_GuildWarState.Territory])
        {
            Assert.False(ada.Idle().Stage.a_vResultUI!.IsClosing);
            KQ_AccountCtrl.a_eWarState = state;
            hidden.Get<Button>()!.Clicked.Run();
        }

        ada.RunTo(Hall).WaitForText("Guild rank");
        Assert.Equal(
            (keys - 1, stones + 3 * 4, items + 5),
            (ada.Account.GetResources(KQ_ResourceType.Territory_key), Stones(ada), ItemsOf(scenario, ada))
        );
        Assert.Equal([1], counted());
        ada.Idle().AssertInSync();
        ada.Tap("ready");
        Assert.Equal(party.Order(), Party().Order());
        ada.Idle().Back();
        ada.Idle().Tap("warState");
        ada.WaitForText("Your fighters in");
        ada.WaitForText("Ada");
        ada.Idle().Picture("state");
        ada.TapInRow("Ada", "look");
        ada.WaitFor(() => ada.CanTap("profileClose"));
        Assert.False(ada.CanTap("addFriend"));
        ada.Idle().Back();

        var (guild, account) = (ada.Account.a_vGuildPersonalInfo.a_iGuildNo, ada.Account.a_lSerialNO);
        scenario.InService(service => WarStandings.AddBattle(service, guild, account, 1, 9000));
        scenario.Advance(TimeSpan.FromDays(6));
        ada.WaitFor(() => ada.HasRead("Your guild now holds Field of Valour") && ada.HasRead("200 fame"));
        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(1)!.Holder?.a_iGuildNo == guild);
        Assert.Equal(keys, ada.Account.GetResources(KQ_ResourceType.Territory_key));
        Assert.Equal(15, ada.Idle().Account.a_vGuildPersonalInfo.a_fBounsReinforceValue);
        ada.Idle().Tap("membersTab");
        ada.Idle().Tap("nextCategory");
        ada.WaitForText("9,300 points");
        Assert.Contains(ada.Account.a_vGuildMembers, mate =>
            mate.a_lMemberID != ada.Account.a_lSerialNO && ada.Shows(mate.a_strMemberName)
        );
        ada.Idle().Picture("last_week");
        ada.TapInRow("Ada");
        Assert.True(ada.Idle().CanTap("memberRewards"));
        string other = ada
            .Account.a_vGuildMembers.Select(mate => mate.a_strMemberName)
            .First(name => name != "Ada" && ada.Shows(name));
        ada.TapInRow(other);
        ada.WaitFor(() => !ada.Shows("9,300 points") && ada.Shows(other));
        ada.Idle().Picture("last_week_profile");
        ada.Back();
        ada.Idle().Tap("memberRewards");
        ada.WaitForText("+15%");
        ada.Picture("personal_rewards");
        ada.Back();
        ada.Idle().Back();
        ada.SettleInTown().Picture("town");
        ada.TapSideButton("warResults");
        ada.WaitForText("Plunder: every day from");
        ada.WaitForText("Dawn Patrol");
        ada.Idle().Picture("results");
        ada.Tap("prevResults");
        ada.WaitForText("Battles");
        ada.Idle().Picture("results_members");
        ada.Tap("0");
        ada.WaitFor(() => !ada.Shows("Battles"));
        ada.Idle().Back();
        ada.WaitForText("Battles");
        ada.Idle().Back();
        ada.Idle().Tap("valor");
        ada.WaitForText("Field of Valour\nDawn Patrol");
        ada.Idle().Picture("trial");
    }

    [Fact]
    public void A_dead_hero_keeps_the_rewards_of_won_waves_even_after_the_plunder_begins()
    {
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var ada = Enter(scenario, "Alone", level: 85);
        ada.Picture("question");
        ada.Tap("aimForMe");
        ada.WaitFor(() => ada.Account.a_vGuild!.a_iTargetTerritory is [1, 2]);
        ada.Idle().TapInRow("Snows of Valour", "aim");
        ada.Idle().TapInRow("Crater of Valour", "aim");
        ada.Idle().Tap("Snows of Valour");
        ada.Idle().Picture("targets");
        long account = ada.Account.a_lSerialNO;
        Assert.Equal(
            (1, 3),
            scenario.InService(service => WarStandings.TargetsOf(Guild.FindByMember(service, account)!))
        );

        var (stones, items) = (Stones(ada), ItemsOf(scenario, ada));
        Assert.True(ada.Hides("text_key_territory_paused"));
        ada.Tap("ready");
        ada.Idle().Press(Key.Down);
        Assert.Equal("startBattle", ada.FocusedControl?.Name);
        ada.Tap("mate1");
        ada.WaitForText("Invite players to your guild.");
        ada.Idle().Back();
        foreach (string fill in (string[])["byLevel", "byRating"])
        {
            ada.WaitFor(() => !ada.Shows("Invite players to your guild."));
            ada.Idle().Tap(fill);
            ada.WaitForText("Invite players to your guild.");
        }

        ada.Idle().Tap("startBattle");
        ada.RunTo("stage_keep_2").Fight(() => ada.Stage.a_iTerritoryStage == 1).Wait(3);
        ada.Picture("snow");
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.HasRead("Plunder has begun"));
        ada.Stage.a_vMainChar!.Start(ada.Stage.a_vMainChar.OnDIE());
        ada.WaitFor(() => ada.Stage.a_vResultUI.Exists());
        ada.Wait(2);
        ada.Picture("death");
        Assert.True(ada.Shows("or you'll lose") && ada.Hides("text_key_ui_result_caution"));
        ada.WaitForText("You beat the first wave.");
        ada.Wait(1);
        ada.Picture("lost");
        ada.Tap("lobby");
        ada.RunTo(Hall).WaitForText("Plunder");
        Assert.Equal((stones + 6, items + 3), (Stones(ada), ItemsOf(scenario, ada)));
        ada.Idle().Tap("nextWar");
        ada.WaitForText("Territory points 100");
        Assert.Equal((null, true), (ada.Find("ready"), ada.Shows("Territory battles resume after Plunder.")));
        ada.Idle().Picture("during_plunder");
        ada.AssertInSync();
    }

    [Fact]
    public void The_party_excludes_duplicates_and_former_members_and_a_rejected_target_is_reset()
    {
        using var scenario = new Scenario();
        var ada = Enter(scenario, "Dawn", level: 20);
        ada.Tap("aimByHand");
        long[] mates = [.. ((int[])[30, 10, 40]).Select(level => Enlist(level))];
        Reload();
        ada.Idle().Tap("mate3");
        ada.Idle().Tap("Mate10");
        ada.Idle().Back();
        ada.Idle().Tap("ready");
        Assert.Equal([mates[1], 0, 0, 0], Party());
        ada.Idle().Tap("byLevel");
        ada.Idle();
        Assert.Equal([mates[1], mates[2], mates[0], 0], Party());
        ada.Tap("byRating");

        // Replace a member, so that the number of members stays the same. The game must still notice that the member
        // details it has loaded are outdated.
        scenario.InService(service => Guild.FindByMember(service, mates[2])!.RemoveMember(mates[2]));
        long newcomer = Enlist(50);
        ada.Idle().Back();
        Reload();
        Assert.Equal([mates[1], mates[0], 0, 0], Party());
        ada.Idle().Tap("byRating");
        ada.Idle();
        Assert.Equal([mates[1], mates[0], newcomer, 0], Party());

        long own = ada.Account.a_lSerialNO;
        var spent = scenario.InService(service =>
        {
            var ledger = new Ledger(service, own, "test");
            ledger.Charge(KQ_ResourceType.Territory_key, ledger.AmountOf(KQ_ResourceType.Territory_key));
            ledger.Charge(KQ_ResourceType.odin, ledger.AmountOf(KQ_ResourceType.odin));
            Guild.FindByMember(service, newcomer)!.Appoint(newcomer, KQ_GuildMemberPositionType.owner);
            return JsonNode.Array(ledger.ChangedResources.Select(row => row.Node));
        });
        ada.Account.OnAPI_RESOURCE_UPDATE(spent);
        ada.WaitForText("X30");
        ada.Tap("startBattle");
        ada.WaitForText("enough Odin");
        ada.Wait(0.4f);
        ada.Back();
        ada.Idle().Back();
        ada.Idle().TapInRow("Snows of Valour", "aim");
        Assert.Equal([0, 0], ada.Idle().Account.a_vGuild!.a_iTargetTerritory);
        Assert.Null(ada.Find("aimMark"));

        long Enlist(int level) =>
            scenario.InService(service =>
            {
                long account = Veterans.CreatePlayer(service, $"Mate{level}", level, $"mate{level}").Account;
                Guilds.JoinOrCreate(service, account, "Dawn");
                return account;
            });

        void Reload()
        {
            KQ_GuildUI.Current!.RefreshMembers();
            ada.Idle().Tap("ready");
        }
    }

    [Fact]
    public void The_territory_ranking_has_pages_and_can_show_the_guilds_next_to_the_own_one()
    {
        using var scenario = new Scenario();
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
                    9000 - rank
                );
            }
        });
        var ada = Enter(scenario, "Foe12", level: 20);
        Assert.Equal((1, 20), After("prevPage", "first page"));
        Assert.Equal((21, 25), After("nextPage"));
        Assert.Equal((21, 25), After("nextPage", "last page"));
        Assert.Equal((9, 25), After("sort"));
        ada.Picture("neighbours");
        Assert.Equal((9, 25), After("nextPage", "last page"));
        Assert.Equal((1, 20), After("sort"));
        After("nextPage");
        Assert.Equal((1, 20), After("prevPage"));

        (int, int) After(string button, string? refusal = null)
        {
            ada.Tap(button);
            if (refusal != null)
                ada.Agree(refusal);
            var ranks = ada.Idle()
                .Widget("guilds")
                .FindAll<KQ_GuildListItemCtrl>()
                .ConvertAll(row => row.a_vGuildTerriRankingData!.a_iRank);
            return (ranks[0], ranks[^1]);
        }
    }

    [Fact]
    public void The_party_selection_still_lists_all_members_after_a_new_master_is_appointed()
    {
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var bo = scenario.StartInTown("Bo", 20, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn")
        );
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        var ada = Enter(scenario, "Dawn", level: 20);
        scenario.InService(service =>
        {
            Guilds.JoinOrCreate(service, Veterans.CreatePlayer(service, "Mate10", 10, "mate10").Account, "Dawn");
        });
        bo.TapSideButton("guild");
        bo.RunTo(Hall).WaitForText("3 / 20");
        bo.Idle().TapInRow("Mate10");
        bo.Idle().Tap("handOver");
        bo.WaitAndTap("OK");
        ada.WaitFor(() => ada.HasRead("Mate10's new position"));
        ada.Idle().Wait(1);

        Assert.Equal(["Ada", "Bo", "Mate10"], ada.Account.a_vGuildMembers.Select(mate => mate.a_strMemberName).Order());
        ada.Tap("ready");
        ada.Idle().Tap("mate3");
        ada.Idle().WaitForText("Mate10");
    }

    private static long[] Party() => [.. Formation.a_vMemberSlot.Select(slot => slot.a_vGuildMember?.a_lMemberID ?? 0)];

    private static long Stones(Player player) =>
        Enumerable.Range(0, 5).Sum(kind => player.Account.GetResources(KQ_ResourceType.fire_halcon + kind));

    private static int ItemsOf(Scenario scenario, Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service => Hero.FindCurrent(service, account)!.Record.a_vITEMs.Count);
    }

    private static Player Enter(Scenario scenario, string guild, int level)
    {
        var player = scenario.StartInTown("Ada", level, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, guild)
        );
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        player.TapSideButton("territory");
        player.RunTo(Hall).WaitForText("Snows of Valour");
        return player.Idle();
    }
}
