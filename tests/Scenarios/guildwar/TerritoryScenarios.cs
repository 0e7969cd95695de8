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

    /// <summary>Stands for a free place in a party.</summary>
    private const long Nobody = 0;

    /// <summary>Scenarios begin on a Wednesday, and weeks on Tuesdays.</summary>
    private static readonly TimeSpan RestOfWeek = TimeSpan.FromDays(6);

    private static KQ_GuildTerritoryMemberMgrCtrl PartyPanel => KQ_GuildUI.Current!.m_vGuildTerritoryMemberPopupCtrl;

    /// <summary>Halcons, which are materials for gear, are a part of the reward.</summary>
    [Fact]
    public void A_territory_battle_won_with_four_guildmates_costs_a_key_and_brings_halcons_and_items()
    {
        const int HalconsForVictory = 12;
        const int ItemsForVictory = 5;
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol", level: 70).OpenWarTab();
        long[] party = ChooseFourGuildmates(ada);
        var countedVictories = ada.TrackMissionProgress(KQ_MissionConditionType.dominion_win);
        long oldKeys = ada.AmountOf(KQ_ResourceType.Territory_key);
        long oldHalcons = CountHalcons(ada);
        int oldItems = CountItems(scenario, ada);

        // Another battle would cost a key, so a click on the hidden retry button only leads back to the hall.
        WinAllThreeWaves(ada);
        LeaveByHiddenRetryButton(ada);

        ada.WaitForText("Guild rank");
        Assert.Equal(oldKeys - 1, ada.AmountOf(KQ_ResourceType.Territory_key));
        Assert.Equal(oldHalcons + HalconsForVictory, CountHalcons(ada));
        Assert.Equal(oldItems + ItemsForVictory, CountItems(scenario, ada));
        Assert.Equal([1], countedVictories());
        ada.WaitUntilIdle().AssertSameDataAsService();

        // The hall remembers the party and the points, and the key recharges with time.
        AssertHallShowsPartyAndPoints(ada, party);
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        ada.WaitFor(() => ada.AmountOf(KQ_ResourceType.Territory_key) == oldKeys);
    }

    [Fact]
    public void The_guild_with_the_most_points_in_a_week_holds_the_territory_for_the_next_one()
    {
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol").OpenWarTab();
        int guild = ada.GuildId;

        // Other guilds hold five of the territories. One is still free.
        Assert.Equal(5, KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Count(territory => territory.Holder != null));
        Assert.NotEqual(guild, KQ_GuildTerritoryMapData.Find(FirstTerritory)!.Holder?.a_iGuildNo);
        ReadRewardsForHolder(ada);

        // Ada wins more points in the first territory, Field of Valour, than any other guild. Then the week ends.
        AddTerritoryPoints(scenario, ada, points: 9000);
        scenario.AdvanceClock(RestOfWeek);
        ada.WaitFor(() => ada.ChatContains("Your guild now holds Field of Valour") && ada.ChatContains("200 fame"));
        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(FirstTerritory)!.Holder?.a_iGuildNo == guild);

        // In town, the results of the week and the menu of the trials name the new holder.
        AssertResultsInTownNameDawnPatrol(ada);
        LookAtBestFightersInResults(ada);
        AssertTrialMenuNamesDawnPatrol(ada);
    }

    /// <summary>The best fighters of a week get a bonus at the smithy for the next one.</summary>
    [Fact]
    public void The_guild_hall_lists_the_fighters_of_this_week_and_the_rewarded_ones_of_the_last_week()
    {
        const int BonusOfBestFighter = 15;
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol").OpenWarTab();
        AddTerritoryPoints(scenario, ada, points: 9000);
        AddPlunders(scenario, ada, count: 2);
        AssertAdaIsInListOfThisWeek(ada);

        // The week ends. As the best fighter, Ada gets fame, and the bonus at the smithy.
        scenario.AdvanceClock(RestOfWeek);
        ada.WaitFor(() => ada.ChatContains("200 fame"));
        Assert.Equal(BonusOfBestFighter, ada.WaitUntilIdle().Account.a_vGuildPersonalInfo.a_fBounsReinforceValue);

        // Now she is in the list of last week's fighters.
        ada.WaitUntilIdle().Tap("membersTab");
        ada.WaitUntilIdle().Tap("nextCategory");
        ada.WaitForText("9,000 points");
        Assert.Equal("1", TextInRowOfAda("battles"));
        Assert.Equal("2", TextInRowOfAda("plunders"));
        AssertGuildmateInListHasProfile(ada);

        // The list of rewards contains Ada's bonus.
        ada.WaitUntilIdle().Tap("memberRewards");
        ada.WaitForText($"+{BonusOfBestFighter}%");
        ada.Picture("personal_rewards");

        string TextInRowOfAda(string label) => ada.ScrollToRow("Ada").FindDescendant(label)!.Get<Label>()!.PlainText;
    }

    /// <summary>
    /// Each wave is rewarded. No battle can start during a plunder, but one that has already started goes on.
    /// </summary>
    [Fact]
    public void A_hero_who_dies_in_the_second_wave_keeps_the_reward_of_the_first_even_during_a_plunder()
    {
        const int HalconsForFirstWave = 6;
        const int ItemsForFirstWave = 3;
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Alone", level: 85).OpenWarTab();
        AnswerQuestionToGuildMaster(ada);
        long oldHalcons = CountHalcons(ada);
        int oldItems = CountItems(scenario, ada);
        WinFirstWaveInSnowsOfValour(ada);

        // The plunder begins. Then the hero dies, and Ada doesn't revive it.
        scenario.AdvanceClockTo(18);
        ada.WaitFor(() => ada.ChatContains("Plunder has begun"));
        DieInTerritoryBattle(ada);
        ada.WaitForText("You beat the first wave.");
        ReturnToHall(ada);

        Assert.Equal(oldHalcons + HalconsForFirstWave, CountHalcons(ada));
        Assert.Equal(oldItems + ItemsForFirstWave, CountItems(scenario, ada));
        AssertNextBattleHasToWait(ada);
        AssertSnowsOfValourStaysSelectedWithoutFirstTerritory();
    }

    [Theory]
    [InlineData("smallSkills", "ui_scene_skill")]
    [InlineData("smallBag", "ui_scene_inventory")]
    [InlineData("smallShop", "ui_scene_shop")]
    public void A_lost_battle_offers_ways_to_grow_stronger(string button, string scene)
    {
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var ada = scenario.StartGuildMember("Ada", "Alone", level: 85).OpenWarTab();
        AnswerQuestionToGuildMaster(ada);
        WinFirstWaveInSnowsOfValour(ada);
        DieInTerritoryBattle(ada);
        ada.WaitForText("You beat the first wave.");
        ada.Wait(1);
        ada.Tap(button);
        ada.WaitForScene(scene);
    }

    /// <summary>
    /// The master of a guild recommends two territories to the members, the guild's targets. Each territory has a
    /// button that adds or removes it.
    /// </summary>
    [Fact]
    public void Only_the_guild_master_can_choose_the_two_target_territories()
    {
        const int SnowsOfValour = 2;
        const int CraterOfValour = 3;
        using var scenario = new Scenario();
        var ada = scenario.StartGuildMember("Ada", "Dawn").OpenWarTab();

        // The game asks the master for targets, and suggests the first two territories.
        ada.Picture("question");
        ada.Tap("aimForMe");
        ada.WaitFor(() => ada.Account.a_vGuild!.a_iTargetTerritory is [FirstTerritory, SnowsOfValour]);

        // Remove the second target, and add another territory.
        ada.WaitUntilIdle().TapInRow("Snows of Valour", "aim");
        ada.WaitUntilIdle().TapInRow("Crater of Valour", "aim");
        ada.WaitUntilIdle().Picture("targets");
        Assert.Equal((FirstTerritory, CraterOfValour), GetStoredTargets(scenario, ada));

        // Ada's game doesn't know yet that there is a new master. When she tries to remove the new target, the service
        // refuses that, so the game marks it again.
        AppointNewMaster(scenario);
        ada.WaitUntilIdle().TapInRow("Crater of Valour", "aim");
        Assert.Equal([FirstTerritory, CraterOfValour], ada.WaitUntilIdle().Account.a_vGuild!.a_iTargetTerritory);
        Assert.Equal([FirstTerritory, CraterOfValour], GetMarkedTerritories(ada));
    }

    [Fact]
    public void A_party_is_filled_with_the_strongest_guildmates_and_loses_those_who_leave_the_guild()
    {
        using var scenario = new Scenario();
        var ada = scenario.StartGuildMember("Ada", "Dawn", level: 20).OpenWarTab();
        AnswerQuestionToGuildMaster(ada);
        long stronger = AddGuildmate(scenario, level: 30);
        long weakest = AddGuildmate(scenario, level: 10);
        long strongest = AddGuildmate(scenario, level: 40);
        UpdateMembersAndOpenParty(ada);

        // Ada chooses the weakest guildmate. A button fills the other places, the strongest first.
        ChooseForThirdPlace(ada, "Mate10");
        Assert.Equal([weakest, Nobody, Nobody, Nobody], GetParty());
        ada.WaitUntilIdle().Tap("byLevel");
        ada.WaitUntilIdle();
        Assert.Equal([weakest, strongest, stronger, Nobody], GetParty());

        // One member leaves and another one joins. The button that compares ratings finds the new one.
        long newMember = ReplaceMemberWhilePartyIsOpen(scenario, ada, strongest);
        Assert.Equal([weakest, stronger, Nobody, Nobody], GetParty());
        ada.WaitUntilIdle().Tap("byRating");
        ada.WaitUntilIdle();
        Assert.Equal([weakest, stronger, newMember, Nobody], GetParty());
    }

    [Fact]
    public void Without_guildmates_every_button_for_the_party_says_that_players_can_be_invited()
    {
        const string Advice = "Invite players to your guild.";
        using var scenario = new Scenario();
        var ada = scenario.StartGuildMember("Ada", "Alone").OpenWarTab();
        AnswerQuestionToGuildMaster(ada);
        ada.Tap("ready");

        // There is nobody to choose, so the keyboard leads to the start button at once.
        ada.WaitUntilIdle().Press(Key.Down);
        Assert.Equal("startBattle", ada.FocusedControl?.Name);

        // The button of a free place opens an empty list with the advice.
        ada.Tap("mate1");
        ada.WaitForText(Advice);
        ada.WaitUntilIdle().PressEscape();

        // The buttons that fill all places show it as a message, which disappears by itself.
        foreach (string button in (string[])["byLevel", "byRating"])
        {
            ada.WaitFor(() => !ada.Shows(Advice));
            ada.WaitUntilIdle().Tap(button);
            ada.WaitForText(Advice);
        }
    }

    [Fact]
    public void A_territory_battle_costs_odin_if_the_player_has_no_keys_left()
    {
        using var scenario = new Scenario();
        var ada = scenario.StartGuildMember("Ada", "Dawn").OpenWarTab();
        AnswerQuestionToGuildMaster(ada);
        ada.Tap("ready");
        ada.WaitUntilIdle();

        // The start button shows the price in keys. Take all keys from Ada, and also her odin, so that the game must
        // refuse the new price.
        long account = ada.Account.a_lSerialNO;
        var changedResources = scenario.InService(service =>
        {
            var ledger = new Ledger(service, account, "test");
            ledger.Charge(KQ_ResourceType.Territory_key, ledger.AmountOf(KQ_ResourceType.Territory_key));
            ledger.Charge(KQ_ResourceType.odin, ledger.AmountOf(KQ_ResourceType.odin));
            return JsonNode.Array(ledger.ChangedResources.Select(row => row.Node));
        });
        ada.Account.OnAPI_RESOURCE_UPDATE(changedResources);

        // Now the button shows the price in odin, which is 30. Ada can't pay it.
        ada.WaitForText("X30");
        ada.Tap("startBattle");
        ada.WaitForText("enough Odin");
    }

    [Fact]
    public void The_territory_ranking_has_pages_and_can_show_the_guilds_next_to_the_own_one()
    {
        const int OwnRank = 12;
        using var scenario = new Scenario();

        // There are 25 guilds, which are named by their ranks: Foe1 to Foe25. A page has 20 guilds.
        scenario.InService(service => GuildWarSelectionScenarios.RankGuilds(service, count: 25, pointsOfFirst: 9000));
        var ada = scenario.StartGuildMember("Ada", $"Foe{OwnRank}", level: 20).OpenWarTab();
        AssertIsFirstPage(ada, firstRank: 1, lastRank: 20);
        ada.Tap("nextPage");
        AssertRanks(ada, first: 21, last: 25);
        AssertIsLastPage(ada, firstRank: 21, lastRank: 25);

        // This button shows the guilds next to the own one. The list begins three ranks above it.
        ada.Tap("sort");
        AssertRanks(ada, first: OwnRank - 3, last: 25);
        ada.Picture("neighbours");
        AssertIsLastPage(ada, firstRank: OwnRank - 3, lastRank: 25);

        // The same button returns to the first page.
        ada.Tap("sort");
        AssertRanks(ada, first: 1, last: 20);
        ada.Tap("nextPage");
        ada.WaitUntilIdle().Tap("prevPage");
        AssertRanks(ada, first: 1, last: 20);
    }

    /// <summary>
    /// When the guild gets a new master, a game in the guild hall loads all members again, and must not lose any.
    /// </summary>
    [Fact]
    public void The_party_selection_still_lists_all_members_after_a_new_master_is_appointed()
    {
        using var scenario = new Scenario(setup: new() { Timetable = true });
        var master = scenario.StartGuildMember("Bo", "Dawn", level: 20);
        var ada = scenario.StartGuildMember("Ada", "Dawn", level: 20).OpenWarTab();
        AddGuildmate(scenario, level: 10);

        // The master hands the guild over to the third member, Mate10.
        master.OpenGuildHall().WaitForText("3 / 20");
        master.WaitUntilIdle().TapInRow("Mate10");
        master.WaitUntilIdle().Tap("handOver");
        master.WaitAndTap("OK");
        ada.WaitFor(() => ada.ChatContains("Mate10's new position"));
        ada.WaitUntilIdle().Wait(1);

        // Ada's game has loaded all three members, and she can choose the new master for a place in her party.
        Assert.Equal(["Ada", "Bo", "Mate10"], ada.Account.a_vGuildMembers.Select(mate => mate.a_strMemberName).Order());
        ada.Tap("ready");
        ada.WaitUntilIdle().Tap("mate3");
        ada.WaitUntilIdle().WaitForText("Mate10");
    }

    /// <summary>
    /// Fills the party for a battle, and returns the accounts. The player chooses one guildmate by hand, and a button
    /// adds the three best others.
    /// </summary>
    private static long[] ChooseFourGuildmates(Player player)
    {
        player.Picture("tab");
        player.WaitUntilIdle().Tap("ready");
        player.WaitUntilIdle().Picture("formation_empty");
        player.Tap("mate3");
        player.WaitUntilIdle().Picture("picker");
        player.Tap("1");
        player.WaitUntilIdle().Tap("byRating");
        player.WaitUntilIdle().Picture("formation");
        long[] party = GetParty();
        Assert.Equal(4, party.Distinct().Count());
        Assert.DoesNotContain(Nobody, party);
        Assert.DoesNotContain(player.Account.a_lSerialNO, party);
        return party;
    }

    /// <summary>
    /// Starts the battle with the chosen party, and wins. The player finds the own hero among the guildmates by its
    /// aura. They follow it to the last wave.
    /// </summary>
    private static void WinAllThreeWaves(Player player)
    {
        player.Tap("startBattle");
        player.WaitForScene("stage_keep_1").Wait(2);
        player.Picture("bridge");
        AssertOnlyOwnHeroHasAura(player);
        player.Fight(() => CountWonWaves(player) == 1).Wait(3);
        player.Picture("gate");
        player.Fight(() => CountWonWaves(player) == 2).Wait(3);
        player.Picture("tower");
        AssertGuildmatesAreInLastWave(player);
        player.Fight().Wait(2.5f);
        player.Picture("won");
    }

    /// <summary>
    /// Checks that the same party is selected for the next battle, and that the list of fighters shows Ada's points for
    /// three waves.
    /// </summary>
    private static void AssertHallShowsPartyAndPoints(Player ada, long[] party)
    {
        ada.Tap("ready");
        Assert.Equal(party.Order(), GetParty().Order());
        ada.WaitUntilIdle().PressEscape();
        ada.WaitUntilIdle().Tap("warState");
        ada.WaitFor(() => ada.Texts.Contains("Ada") && ada.Texts.Contains("300"));
    }

    /// <summary>Reads in a popup how much gold the members of the best guild can get.</summary>
    private static void ReadRewardsForHolder(Player player)
    {
        player.Tap("landRewards");
        player.WaitForText("5,000 ~ 10,000");
        player.Picture("rewards");
        player.PressEscape();
    }

    /// <summary>Goes to town, and opens the results of the war.</summary>
    private static void AssertResultsInTownNameDawnPatrol(Player player)
    {
        player.WaitUntilIdle().PressEscape();
        player.ArriveInTown().Picture("town");
        player.TapSideButton("warResults");
        player.WaitForText("Plunder: every day from");

        // The name above the hero is different: "<Dawn Patrol>".
        player.WaitFor(() => player.Texts.Contains("Dawn Patrol"));
        player.WaitUntilIdle().Picture("results");
    }

    /// <summary>
    /// Opens the page with the best fighters of the player's guild and their battles. A tap on the first one opens
    /// their profile, which covers the list.
    /// </summary>
    private static void LookAtBestFightersInResults(Player player)
    {
        player.Tap("prevResults");
        player.WaitForText("Battles");
        player.WaitUntilIdle().Picture("results_members");
        player.Tap("0");
        player.WaitFor(() => !player.Shows("Battles"));
        player.WaitUntilIdle().PressEscape();
        player.WaitForText("Battles");
        player.WaitUntilIdle().PressEscape();
    }

    /// <summary>The trials take place in the first territory, Field of Valour.</summary>
    private static void AssertTrialMenuNamesDawnPatrol(Player player)
    {
        player.WaitUntilIdle().Tap("valor");
        player.WaitForText("Field of Valour\nDawn Patrol");
        player.WaitUntilIdle().Picture("trial");
    }

    private static void AssertAdaIsInListOfThisWeek(Player ada)
    {
        ada.Tap("warState");
        ada.WaitForText("Your fighters in");
        ada.WaitForText("Ada");
        ada.WaitUntilIdle().Picture("state");

        // The profile is Ada's own, so it has no button to add a friend.
        ada.TapInRow("Ada", "look");
        ada.WaitFor(() => ada.CanTap("profileClose"));
        Assert.False(ada.CanTap("addFriend"));
        ada.WaitUntilIdle().PressEscape();
    }

    /// <summary>
    /// Checks the list of last week's fighters. A tap on Ada's own row does nothing. A tap on a guildmate opens their
    /// profile, which covers the list.
    /// </summary>
    private static void AssertGuildmateInListHasProfile(Player ada)
    {
        string guildmateInList = ada
            .Account.a_vGuildMembers.Select(member => member.a_strMemberName)
            .First(name => name != "Ada" && ada.Shows(name));
        ada.WaitUntilIdle().Picture("last_week");
        ada.TapInRow("Ada");
        Assert.True(ada.WaitUntilIdle().CanTap("memberRewards"));
        ada.TapInRow(guildmateInList);
        ada.WaitFor(() => !ada.Shows("9,000 points") && ada.Shows(guildmateInList));
        ada.WaitUntilIdle().Picture("last_week_profile");
        ada.PressEscape();
    }

    private static void WinFirstWaveInSnowsOfValour(Player player)
    {
        // There is no plunder yet, so nothing says that battles are paused.
        Assert.True(player.IsTextAbsent("text_key_territory_paused"));

        player.TapInRow("Snows of Valour");
        player.WaitUntilIdle().Tap("ready");
        player.WaitUntilIdle().Tap("startBattle");
        player.WaitForScene("stage_keep_2").Fight(() => CountWonWaves(player) == 1).Wait(3);
        player.Picture("snow");
    }

    private static void DieInTerritoryBattle(Player player)
    {
        player.HeroInStage.Start(player.HeroInStage.OnDIE());
        player.WaitFor(() => player.Stage.a_vResultUI.Exists());
        player.Wait(2);
        player.Picture("death");

        // Without a revival, the player loses the battle, and the window says so. In other stages, it also says that
        // the items are lost.
        Assert.True(player.Shows("or you'll lose"));
        Assert.True(player.IsTextAbsent("text_key_ui_result_caution"));
    }

    /// <summary>Leaves a lost battle.</summary>
    private static void ReturnToHall(Player player)
    {
        player.Wait(1);
        player.Picture("lost");
        player.Tap("lobby");
        player.WaitForScene(Hall).WaitForText("Plunder");
    }

    /// <summary>
    /// Checks the page of the territories during a plunder. It shows the points for the first wave, and when the next
    /// battle is possible.
    /// </summary>
    private static void AssertNextBattleHasToWait(Player player)
    {
        player.WaitUntilIdle().Tap("nextWar");
        player.WaitForText("Territory points 100");
        Assert.Null(player.Find("ready"));
        Assert.True(player.Shows("Territory battles resume after Plunder."));
        player.WaitUntilIdle().Picture("during_plunder");
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// Checks that the hall remembers the territory of the last battle, also if the list is shorter, because another
    /// territory is closed.
    /// </summary>
    private static void AssertSnowsOfValourStaysSelectedWithoutFirstTerritory()
    {
        var page = (KQ_GuildBattleInnerFrame)KQ_GuildUI.Current!.a_vCurrView!.a_vCurrInnerFrame!;
        page.OnTerritoryInfoResponse([.. KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Skip(1)]);
        Assert.Equal(2, page.a_vCurrSelectedArea!.a_vDATA!.a_iID);
    }

    /// <summary>Returns the two targets of the member's guild, as the service knows them.</summary>
    private static (int First, int Second) GetStoredTargets(Scenario scenario, Player member)
    {
        long account = member.Account.a_lSerialNO;
        return scenario.InService(service => WarStandings.TargetsOf(Guild.FindByMember(service, account)!));
    }

    /// <summary>Returns the territories that the open tab marks as targets.</summary>
    private static IEnumerable<int> GetMarkedTerritories(Player player)
    {
        var rows = player.InGame(Scenes.FindAll<KQ_GuildTerritoryAreaItemCtrl>);
        return rows.Where(row => row.m_vTargetMark.Active).Select(row => row.a_vDATA!.a_iID);
    }

    /// <summary>Adds a guildmate, who becomes the master. The games of other members get no notice of that.</summary>
    private static void AppointNewMaster(Scenario scenario)
    {
        long newMaster = AddGuildmate(scenario, level: 10);
        scenario.InService(service =>
            Guild.FindByMember(service, newMaster)!.Appoint(newMaster, KQ_GuildMemberPositionType.owner)
        );
    }

    /// <summary>Loads the members first, because tests change them only in the service.</summary>
    private static void UpdateMembersAndOpenParty(Player player)
    {
        KQ_GuildUI.Current!.RefreshMembers();
        player.WaitUntilIdle().Tap("ready");
    }

    /// <summary>
    /// Chooses a guildmate for the third place. When the party is opened again, the guildmate has moved to the first
    /// place.
    /// </summary>
    private static void ChooseForThirdPlace(Player player, string guildmate)
    {
        player.WaitUntilIdle().Tap("mate3");
        player.WaitUntilIdle().Tap(guildmate);
        player.WaitUntilIdle().PressEscape();
        player.WaitUntilIdle().Tap("ready");
    }

    /// <summary>Removes a member from the guild, and returns the account of a new one with level 50.</summary>
    private static long ReplaceMemberWhilePartyIsOpen(Scenario scenario, Player player, long removedMember)
    {
        // To compare ratings, the game loads the details of all members. The number of members doesn't change after
        // that, but the game must still notice that the details are outdated.
        player.Tap("byRating");
        scenario.InService(service => Guild.FindByMember(service, removedMember)!.RemoveMember(removedMember));
        long newMember = AddGuildmate(scenario, level: 50);
        player.WaitUntilIdle().PressEscape();
        UpdateMembersAndOpenParty(player);
        return newMember;
    }

    /// <summary>Checks which ranks the open page has.</summary>
    private static void AssertRanks(Player player, int first, int last)
    {
        var rows = player.WaitUntilIdle().Widget("guilds").FindAll<KQ_GuildListItemCtrl>();
        Assert.Equal(first, rows[0].a_vGuildTerriRankingData!.a_iRank);
        Assert.Equal(last, rows[^1].a_vGuildTerriRankingData!.a_iRank);
    }

    /// <summary>Checks that there is no page before this one.</summary>
    private static void AssertIsFirstPage(Player player, int firstRank, int lastRank)
    {
        player.Tap("prevPage");
        player.ConfirmMessageBox("first page");
        AssertRanks(player, firstRank, lastRank);
    }

    /// <summary>Checks that there is no page after this one.</summary>
    private static void AssertIsLastPage(Player player, int firstRank, int lastRank)
    {
        player.Tap("nextPage");
        player.ConfirmMessageBox("last page");
        AssertRanks(player, firstRank, lastRank);
    }

    /// <summary>Returns the accounts of the four guildmates in the party panel, with 0 for a free place.</summary>
    private static long[] GetParty() =>
        [.. PartyPanel.a_vMemberSlot.Select(slot => slot.a_vGuildMember?.a_lMemberID ?? 0)];

    private static int CountWonWaves(Player player) => player.Stage.a_iTerritoryStage;

    /// <summary>Returns how many halcons of all five elements the player has.</summary>
    private static long CountHalcons(Player player) =>
        Enumerable.Range(0, 5).Sum(element => player.AmountOf(KQ_ResourceType.fire_halcon + element));

    /// <summary>Returns how many items the player has, in the bag or equipped.</summary>
    private static int CountItems(Scenario scenario, Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service => Hero.FindCurrent(service, account)!.Record.a_vITEMs.Count);
    }

    /// <summary>
    /// Adds a new player to the guild "Dawn", and returns the account. The player's name is "Mate" and the level.
    /// </summary>
    private static long AddGuildmate(Scenario scenario, int level) =>
        scenario.InService(service =>
        {
            long guildmate = Veterans.CreatePlayer(service, $"Mate{level}", level, $"mate{level}").Account;
            Guilds.JoinOrCreate(service, guildmate, "Dawn");
            return guildmate;
        });

    /// <summary>Gives a player and their guild points in the first territory, as a battle does.</summary>
    private static void AddTerritoryPoints(Scenario scenario, Player player, int points)
    {
        int guild = player.GuildId;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => WarStandings.AddBattle(service, guild, account, FirstTerritory, points));
    }

    private static void AddPlunders(Scenario scenario, Player player, int count)
    {
        int guild = player.GuildId;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => WarStandings.AddPlunder(service, guild, account, battlePoints: 0, count));
    }

    /// <summary>
    /// Lets the game choose the guild's targets. It asks for them as long as the master opens the tab without targets.
    /// </summary>
    private static void AnswerQuestionToGuildMaster(Player master)
    {
        master.Tap("aimForMe");
        master.WaitUntilIdle();
    }

    /// <summary>Checks that only the player's own hero has an aura, so that the player finds it in the crowd.</summary>
    private static void AssertOnlyOwnHeroHasAura(Player player)
    {
        var heroes = player.InGame(Scenes.FindAll<KQ_CharacterCtrl>);
        var heroWithAura = Assert.Single(heroes, hero => hero.Owner.FindDescendant("fx_aura_own") != null);
        Assert.Equal(player.HeroInStage, heroWithAura);
    }

    private static void AssertGuildmatesAreInLastWave(Player player)
    {
        for (int guildmate = 0; guildmate < 4; guildmate++)
            Assert.InRange(player.Stage.GetBotChar(guildmate)!.Owner.Position.Z, -12, 16);
    }

    /// <summary>
    /// Leaves a won battle by the retry button. It is hidden, because another battle must be paid for first, so it only
    /// leaves the stage. Without a war, it does nothing.
    /// </summary>
    private static void LeaveByHiddenRetryButton(Player player)
    {
        // Enter clicks the default button, which leads to the lobby. The hero no longer needs an aura.
        Assert.Equal("primary", player.Widget("lobby").Get<Button>()?.Style);
        Assert.False(player.HeroInStage.Owner.FindDescendant("fx_aura_own")!.Active);

        var retryButton = player.Stage.a_vResultUI!.m_vSuccessGroups![
            (int)KQ_ResultCtrl.eSuccessGroups.btt_retry_stage
        ]!;
        Assert.False(retryButton.Active);

        player.WaitUntilIdle();
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Nothing;
        retryButton.Get<Button>()!.Clicked.Run();
        Assert.False(player.WaitUntilIdle().Stage.a_vResultUI!.IsClosing);

        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Territory;
        retryButton.Get<Button>()!.Clicked.Run();
        player.WaitForScene(Hall);
    }
}
