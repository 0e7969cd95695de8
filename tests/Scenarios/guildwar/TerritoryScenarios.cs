using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the war over six territories. Members fight for their guild's targets, with up to four guildmates whom the AI
/// controls. A battle has three waves. The guild with the most points holds the territory for the next week.
/// </summary>
public sealed class TerritoryScenarios
{
    private const string Hall = KQ_Constant.m_strSceneGuild;
    private const int FirstTerritory = 1;
    private const int NoTarget = 0;

    // What a won battle brings. The first wave alone brings a part of it.
    private const int HalconsForFirstWave = 6;
    private const int ItemsForFirstWave = 3;
    private const int HalconsForVictory = 12;
    private const int ItemsForVictory = 5;

    private static KQ_GuildTerritoryMemberMgrCtrl PartyPanel => KQ_GuildUI.Current!.m_vGuildTerritoryMemberPopupCtrl;

    /// <summary>
    /// Follows a guild from its battle to the end of the week, when the guild with the most points gets the territory.
    /// A battle has three waves. The AI controls the guildmates.
    /// </summary>
    [Fact]
    public void A_territory_battle_with_four_guildmates_is_won_and_rewarded_at_the_weekly_reset()
    {
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol", level: 70).OpenWarTab();
        ada.Picture("tab");

        // Guilds of residents hold five of the six territories.
        Assert.Equal(5, KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Count(territory => territory.Holder != null));

        // Look at the rewards.
        ada.Tap("landRewards");
        ada.WaitForText("5,000 ~ 10,000");
        ada.Picture("rewards");
        ada.Back();

        // Choose one guildmate by hand. A button fills the other places with the best ones.
        ada.Idle().Tap("ready");
        ada.Idle().Picture("formation_empty");
        ada.Tap("mate3");
        ada.Idle().Picture("picker");
        ada.Tap("1");
        ada.Idle().Tap("byRating");
        ada.Idle().Picture("formation");
        long[] party = GetParty();
        Assert.Equal(4, party.Distinct().Count());
        Assert.DoesNotContain(0, party);
        Assert.DoesNotContain(ada.Account.a_lSerialNO, party);

        // Win all three waves. Only the player's own hero has an aura, to be found in the crowd.
        var countedVictories = ada.Count(KQ_MissionConditionType.dominion_win);
        long oldKeys = ada.AmountOf(KQ_ResourceType.Territory_key);
        long oldHalcons = CountHalcons(ada);
        int oldItems = CountItems(scenario, ada);
        ada.Tap("startBattle");
        ada.RunTo("stage_keep_1").Wait(2);
        ada.Picture("bridge");
        var heroes = ada.Ask(Scenes.FindAll<KQ_CharacterCtrl>);
        var heroWithAura = Assert.Single(heroes, hero => hero.Owner.FindDescendant("fx_aura_own") != null);
        Assert.Equal(ada.HeroInStage, heroWithAura);
        ada.Fight(() => ada.Stage.a_iTerritoryStage == 1).Wait(3);
        ada.Picture("gate");
        ada.Fight(() => ada.Stage.a_iTerritoryStage == 2).Wait(3);
        ada.Picture("tower");

        // The guildmates have followed the hero to the third wave.
        for (int guildmate = 0; guildmate < 4; guildmate++)
            Assert.InRange(ada.Stage.GetBotChar(guildmate)!.Owner.Position.Z, -12, 16);
        ada.Fight().Wait(2.5f);
        ada.Picture("won");
        Assert.Equal("Answer", ada.Widget("lobby").Find<Keycap>()?.Sign);
        Assert.False(ada.HeroInStage.Owner.FindDescendant("fx_aura_own")!.Active);

        // The action of the hidden retry button depends on the war's state. Without a war it must send nothing.
        var retryButton = ada.Stage.a_vResultUI!.m_vSuccessGroups![(int)KQ_ResultCtrl.eSuccessGroups.btt_retry_stage]!;
        Assert.False(retryButton.Active);
        foreach (var warState in (KQ_GuildWarState[])[KQ_GuildWarState.Nothing, KQ_GuildWarState.Territory])
        {
            Assert.False(ada.Idle().Stage.a_vResultUI!.IsClosing);
            KQ_AccountCtrl.a_eWarState = warState;
            retryButton.Get<Button>()!.Clicked.Run();
        }

        // Back in the guild hall, the player has the rewards, and the party is still selected.
        ada.RunTo(Hall).WaitForText("Guild rank");
        Assert.Equal(oldKeys - 1, ada.AmountOf(KQ_ResourceType.Territory_key));
        Assert.Equal(oldHalcons + HalconsForVictory, CountHalcons(ada));
        Assert.Equal(oldItems + ItemsForVictory, CountItems(scenario, ada));
        Assert.Equal([1], countedVictories());
        ada.Idle().AssertInSync();
        ada.Tap("ready");
        Assert.Equal(party.Order(), GetParty().Order());
        ada.Idle().Back();

        // A list shows who has fought. The own profile has no button for a friend request.
        ada.Idle().Tap("warState");
        ada.WaitForText("Your fighters in");
        ada.WaitForText("Ada");
        ada.Idle().Picture("state");
        ada.TapInRow("Ada", "look");
        ada.WaitFor(() => ada.CanTap("profileClose"));
        Assert.False(ada.CanTap("addFriend"));
        ada.Idle().Back();

        // The week ends, and Ada's guild has the most points. It gets the territory, and Ada a bonus at the smithy.
        int guild = ada.GuildId;
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service => WarStandings.AddBattle(service, guild, account, FirstTerritory, points: 9000));
        scenario.Advance(TimeSpan.FromDays(6));
        ada.WaitFor(() => ada.HasRead("Your guild now holds Field of Valour") && ada.HasRead("200 fame"));
        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(FirstTerritory)!.Holder?.a_iGuildNo == guild);

        // The key that the battle has cost has recharged. The bonus for the best fighter is 15 percent.
        Assert.Equal(oldKeys, ada.AmountOf(KQ_ResourceType.Territory_key));
        Assert.Equal(15, ada.Idle().Account.a_vGuildPersonalInfo.a_fBounsReinforceValue);

        // Look at last week's best fighters: Ada with 300 points for the real battle and 9,000 for the added one, and a
        // guildmate.
        ada.Idle().Tap("membersTab");
        ada.Idle().Tap("nextCategory");
        ada.WaitForText("9,300 points");
        string guildmateInList = ada
            .Account.a_vGuildMembers.Select(member => member.a_strMemberName)
            .First(name => name != "Ada" && ada.Shows(name));
        ada.Idle().Picture("last_week");
        ada.TapInRow("Ada");
        Assert.True(ada.Idle().CanTap("memberRewards"));
        ada.TapInRow(guildmateInList);
        ada.WaitFor(() => !ada.Shows("9,300 points") && ada.Shows(guildmateInList));
        ada.Idle().Picture("last_week_profile");
        ada.Back();
        ada.Idle().Tap("memberRewards");
        ada.WaitForText("+15%");
        ada.Picture("personal_rewards");
        ada.Back();
        ada.Idle().Back();

        // The results can also be opened in town. They name the holders of all territories, and their members.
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

        // The menu of the trials also says who holds the land where they take place.
        ada.Idle().Tap("valor");
        ada.WaitForText("Field of Valour\nDawn Patrol");
        ada.Idle().Picture("trial");
    }

    /// <summary>
    /// A battle for a territory has three waves. The first one alone already brings items and halcons, which are
    /// materials for gear.
    /// </summary>
    [Fact]
    public void A_dead_hero_keeps_the_rewards_of_won_waves_even_after_the_plunder_begins()
    {
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Alone", level: 85).OpenWarTab();

        // The new guild needs two targets. The game suggests the first two, and the player replaces the second one.
        const int SnowsOfValour = 2;
        const int CraterOfValour = 3;
        ada.Picture("question");
        ada.Tap("aimForMe");
        ada.WaitFor(() => ada.Account.a_vGuild!.a_iTargetTerritory is [FirstTerritory, SnowsOfValour]);
        ada.Idle().TapInRow("Snows of Valour", "aim");
        ada.Idle().TapInRow("Crater of Valour", "aim");
        ada.Idle().Tap("Snows of Valour");
        ada.Idle().Picture("targets");
        long account = ada.Account.a_lSerialNO;
        var storedTargets = scenario.InService(service =>
            WarStandings.TargetsOf(Guild.FindByMember(service, account)!)
        );
        Assert.Equal((FirstTerritory, CraterOfValour), storedTargets);

        // Prepare a battle. There is nobody who could join the party, and each button says so. The plunder, which would
        // prevent the battle, has not begun.
        long oldHalcons = CountHalcons(ada);
        int oldItems = CountItems(scenario, ada);
        Assert.True(ada.Hides("text_key_territory_paused"));
        ada.Tap("ready");
        ada.Idle().Press(Key.Down);
        Assert.Equal("startBattle", ada.FocusedControl?.Name);
        ada.Tap("mate1");
        ada.WaitForText("Invite players to your guild.");
        ada.Idle().Back();
        foreach (string button in (string[])["byLevel", "byRating"])
        {
            ada.WaitFor(() => !ada.Shows("Invite players to your guild."));
            ada.Idle().Tap(button);
            ada.WaitForText("Invite players to your guild.");
        }

        // Win the first wave. Then the plunder begins, and the hero dies.
        ada.Idle().Tap("startBattle");
        ada.RunTo("stage_keep_2").Fight(() => ada.Stage.a_iTerritoryStage == 1).Wait(3);
        ada.Picture("snow");
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.HasRead("Plunder has begun"));
        ada.HeroInStage.Start(ada.HeroInStage.OnDIE());
        ada.WaitFor(() => ada.Stage.a_vResultUI.Exists());
        ada.Wait(2);
        ada.Picture("death");

        // The window says that the battle is lost without a revival. It does not say that the items are lost too.
        Assert.True(ada.Shows("or you'll lose"));
        Assert.True(ada.Hides("text_key_ui_result_caution"));

        // The player doesn't revive, and gets the rewards of the first wave.
        ada.WaitForText("You beat the first wave.");
        ada.Wait(1);
        ada.Picture("lost");
        ada.Tap("lobby");
        ada.RunTo(Hall).WaitForText("Plunder");
        Assert.Equal(oldHalcons + HalconsForFirstWave, CountHalcons(ada));
        Assert.Equal(oldItems + ItemsForFirstWave, CountItems(scenario, ada));

        // During a plunder, no battle can start. The tab says when that is possible again.
        ada.Idle().Tap("nextWar");
        ada.WaitForText("Territory points 100");
        Assert.Null(ada.Find("ready"));
        Assert.True(ada.Shows("Territory battles resume after Plunder."));
        ada.Idle().Picture("during_plunder");
        ada.AssertInSync();
    }

    /// <summary>
    /// Up to four guildmates, whom the AI controls, fight beside the player for a territory that is a target of the
    /// guild.
    /// </summary>
    [Fact]
    public void The_party_excludes_duplicates_and_former_members_and_a_rejected_target_is_reset()
    {
        const long Nobody = 0;
        using var scenario = new Scenario();
        var ada = scenario.StartGuildMember("Ada", "Dawn", level: 20).OpenWarTab();
        ada.Tap("aimByHand");
        long level30 = AddGuildmate(level: 30);
        long level10 = AddGuildmate(level: 10);
        long level40 = AddGuildmate(level: 40);
        ReopenPartyPanel();

        // Choose the weakest guildmate by hand. The other places are then filled with the strongest first.
        ada.Idle().Tap("mate3");
        ada.Idle().Tap("Mate10");
        ada.Idle().Back();
        ada.Idle().Tap("ready");
        Assert.Equal([level10, Nobody, Nobody, Nobody], GetParty());
        ada.Idle().Tap("byLevel");
        ada.Idle();
        Assert.Equal([level10, level40, level30, Nobody], GetParty());

        // To compare ratings, the game has to load the details of all members.
        ada.Tap("byRating");

        // Replace a member, so that the number of members stays the same. The game must still notice that the member
        // details it has loaded are outdated.
        scenario.InService(service => Guild.FindByMember(service, level40)!.RemoveMember(level40));
        long level50 = AddGuildmate(level: 50);
        ada.Idle().Back();
        ReopenPartyPanel();
        Assert.Equal([level10, level30, Nobody, Nobody], GetParty());
        ada.Idle().Tap("byRating");
        ada.Idle();
        Assert.Equal([level10, level30, level50, Nobody], GetParty());

        // Take all keys and odin from Ada, so that she can't pay for a battle. Also make another member the master.
        long account = ada.Account.a_lSerialNO;
        var changedResources = scenario.InService(service =>
        {
            var ledger = new Ledger(service, account, "test");
            ledger.Charge(KQ_ResourceType.Territory_key, ledger.AmountOf(KQ_ResourceType.Territory_key));
            ledger.Charge(KQ_ResourceType.odin, ledger.AmountOf(KQ_ResourceType.odin));
            Guild.FindByMember(service, level50)!.Appoint(level50, KQ_GuildMemberPositionType.owner);
            return JsonNode.Array(ledger.ChangedResources.Select(row => row.Node));
        });
        ada.Account.OnAPI_RESOURCE_UPDATE(changedResources);

        // Without keys, a battle costs 30 odin.
        ada.WaitForText("X30");
        ada.Tap("startBattle");
        ada.WaitForText("enough Odin");
        ada.Wait(0.4f);
        ada.Back();

        // Ada's game still believes that she is the master. The service rejects the target that she chooses.
        ada.Idle().Back();
        ada.Idle().TapInRow("Snows of Valour", "aim");
        Assert.Equal([NoTarget, NoTarget], ada.Idle().Account.a_vGuild!.a_iTargetTerritory);
        Assert.Null(ada.Find("aimMark"));

        long AddGuildmate(int level) =>
            scenario.InService(service =>
            {
                long guildmate = Veterans.CreatePlayer(service, $"Mate{level}", level, $"mate{level}").Account;
                Guilds.JoinOrCreate(service, guildmate, "Dawn");
                return guildmate;
            });

        void ReopenPartyPanel()
        {
            KQ_GuildUI.Current!.RefreshMembers();
            ada.Idle().Tap("ready");
        }
    }

    /// <summary>Guilds are ranked by the points that they have won in a territory.</summary>
    [Fact]
    public void The_territory_ranking_has_pages_and_can_show_the_guilds_next_to_the_own_one()
    {
        using var scenario = new Scenario();

        // There are 25 guilds, Foe1 to Foe25, which are named by their ranks. Ada belongs to the 12th.
        scenario.InService(service => GuildWarSelectionScenarios.RankGuilds(service, count: 25, pointsOfFirst: 9000));
        var ada = scenario.StartGuildMember("Ada", "Foe12", level: 20).OpenWarTab();

        // A page has 20 guilds.
        ada.Tap("prevPage");
        ada.Agree("first page");
        AssertRanks(first: 1, last: 20);
        ada.Tap("nextPage");
        AssertRanks(first: 21, last: 25);
        ada.Tap("nextPage");
        ada.Agree("last page");
        AssertRanks(first: 21, last: 25);

        // This button shows the guilds around the own one, which has rank 12. The list begins three ranks above it, and
        // has no other pages.
        ada.Tap("sort");
        AssertRanks(first: 9, last: 25);
        ada.Picture("neighbours");
        ada.Tap("nextPage");
        ada.Agree("last page");
        AssertRanks(first: 9, last: 25);

        // The same button returns to the first page.
        ada.Tap("sort");
        AssertRanks(first: 1, last: 20);
        ada.Tap("nextPage");
        ada.Idle().Tap("prevPage");
        AssertRanks(first: 1, last: 20);

        void AssertRanks(int first, int last)
        {
            var rows = ada.Idle().Widget("guilds").FindAll<KQ_GuildListItemCtrl>();
            Assert.Equal(first, rows[0].a_vGuildTerriRankingData!.a_iRank);
            Assert.Equal(last, rows[^1].a_vGuildTerriRankingData!.a_iRank);
        }
    }

    /// <summary>The party consists of guildmates who fight beside the player.</summary>
    [Fact]
    public void The_party_selection_still_lists_all_members_after_a_new_master_is_appointed()
    {
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var master = scenario.StartGuildMember("Bo", "Dawn", level: 20);
        var ada = scenario.StartGuildMember("Ada", "Dawn", level: 20).OpenWarTab();
        scenario.InService(service =>
        {
            long guildmate = Veterans.CreatePlayer(service, "Mate10", level: 10, "mate10").Account;
            Guilds.JoinOrCreate(service, guildmate, "Dawn");
        });

        // The master hands the guild over to the third member.
        master.OpenGuildHall().WaitForText("3 / 20");
        master.Idle().TapInRow("Mate10");
        master.Idle().Tap("handOver");
        master.WaitAndTap("OK");
        ada.WaitFor(() => ada.HasRead("Mate10's new position"));
        ada.Idle().Wait(1);

        // Ada's game still knows all members, and she can choose the new master for her party.
        Assert.Equal(["Ada", "Bo", "Mate10"], ada.Account.a_vGuildMembers.Select(mate => mate.a_strMemberName).Order());
        ada.Tap("ready");
        ada.Idle().Tap("mate3");
        ada.Idle().WaitForText("Mate10");
    }

    /// <summary>Returns the accounts of the four guildmates in the party panel, with 0 for a free place.</summary>
    private static long[] GetParty() =>
        [.. PartyPanel.a_vMemberSlot.Select(slot => slot.a_vGuildMember?.a_lMemberID ?? 0)];

    /// <summary>Returns how many halcons of all five elements the player has.</summary>
    private static long CountHalcons(Player player) =>
        Enumerable.Range(0, 5).Sum(element => player.AmountOf(KQ_ResourceType.fire_halcon + element));

    private static int CountItems(Scenario scenario, Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service => Hero.FindCurrent(service, account)!.Record.a_vITEMs.Count);
    }
}
