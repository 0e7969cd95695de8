using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Several players fight in the same room. All must see the same, even if they arrive late or lose the connection.
/// </summary>
public sealed class SharedFightScenarios : SharedStage
{
    private const int SecondWaveSize = 6;

    [Fact]
    public void Players_see_each_others_arrival_gear_movement_dodges_and_skills()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        EnterTogether(ada, bo);

        // Each player sees the other one as an ally with the right gear, and Ada's chat reports Bo's arrival.
        AssertSeesAlly(ada, bo);
        AssertSeesAlly(bo, ada);
        Assert.True(ada.ChatContains("Bo has joined"));

        // Bo runs some metres, and Ada sees his hero arrive at the same place.
        var bosHero = bo.HeroInStage.Owner;
        var whatAdaSees = Sees(ada, bo)!;
        var start = bosHero.Position;
        Run(bo, until: () => Vector3.Distance(start, whatAdaSees.Owner.Position) > 3);
        bo.WaitFor(() => Vector3.Distance(bosHero.Position, whatAdaSees.Owner.Position) < 0.3f);

        // Bo dodges.
        bo.Press(Key.Space);
        bo.WaitFor(() => whatAdaSees.GetCurrentAnimState() == KQ_AnimatableUnit.m_iAnimDodge);

        // Bo fights, and uses a skill.
        bo.Fight(until: () => IsUsingSkill(whatAdaSees), seconds: 30);
        ada.Picture("two");
    }

    [Fact]
    public void All_players_see_the_monsters_in_the_same_places()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        EnterTogether(ada, bo);
        ada.Fight(until: () => SeesSecondWave(ada) && SeesSecondWave(bo), seconds: 60);

        // The monsters are moving, so a small distance between the two places is normal.
        AssertSeeTheSameUnits(ada, bo);
        ada.WaitFor(() => GetMonsters(ada).TrueForAll(monster => IsNear(monster, FindMonster(bo, monster.a_iID))));

        static bool SeesSecondWave(Player player)
        {
            const int MonsterOfSecondWave = 10201;
            return FindMonster(player, MonsterOfSecondWave).Exists();
        }

        static bool IsNear(KQ_UnitBase monster, KQ_UnitBase? copy) =>
            copy != null && Vector3.Distance(monster.Owner.Position, copy.Owner.Position) < 1.5f;
    }

    /// <summary>The player can fix the position of a hero on automatic play, who then always returns there.</summary>
    [Fact]
    public void Automatic_play_returns_to_its_fixed_position_until_the_player_sets_another()
    {
        var player = EnterAndRemoveMonsters();
        var hero = player.HeroInStage.Owner;

        // The button "free" says that the hero may roam. A click on it fixes the position. Then turn on automatic play.
        player.Tap("free");
        player.Wait(0.5f);
        Assert.False(player.CanTap("pick"), "Another position can be picked before automatic play is on");
        player.Press(Key.T);

        // The player walks away. After that, the hero returns by themselves.
        var fixedPosition = hero.Position;
        WalkAwayFrom(fixedPosition, player);
        player.WaitFor(() => Vector3.Distance(fixedPosition, hero.Position) < 1.2f);

        // The player walks away again, and picks the new position. Now the hero stays there.
        WalkAwayFrom(fixedPosition, player);
        var newPosition = hero.Position;
        player.Tap("pick");
        player.Picture("holding");
        player.Wait(3);
        Assert.InRange(Vector3.Distance(newPosition, hero.Position), 0, 1.2f);

        // The mark on the ground is there, too.
        var mark = hero.Parent!.FindDescendant("fx_post")!;
        Assert.InRange(Vector3.Distance(newPosition, mark.Position), 0, 1.2f);
    }

    [Fact]
    public void A_latecomer_sees_everybodys_health_and_who_has_done_how_much_damage_to_the_boss()
    {
        var ada = Hero("Ada");
        var latecomer = Hero("Cy", slot: 1);
        long idOfAda = IdOf(ada);
        SkipToBoss(Enter(ada));
        var boss = FindBoss(ada)!;

        // Ada loses some health, and takes half of the boss's health.
        ada.ReportHit(ada.HeroInStage, damage: 1234);
        ada.ReportHit(boss, damage: boss.a_iMaxHP / 2);
        ada.WaitFor(() => boss.a_iHP < boss.a_iMaxHP);

        Enter(latecomer).WaitFor(() => GetDamageOfAda() > 0);

        AssertSeeTheSameUnits(ada, latecomer);
        Assert.Equal(boss.a_iMaxHP / 2, GetDamageOfAda());

        // The monsters that Ada has killed before are not there.
        Assert.Equal([FindBoss(latecomer)!], GetMonsters(latecomer));

        int GetDamageOfAda() => FindBoss(latecomer)?.a_dicMonSpawnDamage?.GetValueOrDefault(idOfAda) ?? 0;
    }

    /// <summary>The game of one player moves the boss, and the others only show it.</summary>
    [Fact]
    public void If_the_player_whose_game_moves_the_boss_leaves_the_others_can_still_kill_it_for_its_drops()
    {
        const int TokensOfBoss = 30;
        var ada = Hero("Ada");
        var cy = Hero("Cy", slot: 1);
        long idOfAda = IdOf(ada);
        SkipToBoss(Enter(ada));
        ada.ReportHit(FindBoss(ada)!, damage: FindBoss(ada)!.a_iMaxHP / 2);
        Enter(cy).WaitFor(() => FindBoss(cy).Exists() && Sees(cy, ada).Exists());
        var boss = FindBoss(cy)!;

        // Ada's game moves the boss, and tells Cy's game about it.
        ada.Stage.a_dicUNIT[BossId].SendCC_UNIT(bDeleted: false, bCheckREV: false);
        cy.WaitFor(() => boss.a_lHostID == idOfAda);

        // Ada leaves. Some seconds after the last message of her game, Cy's game moves the boss itself.
        QuitAndWait(ada, idOfAda, viewer: cy);
        Assert.False(IsMovedByOtherGame(boss));

        // Cy kills the boss, and gets what it drops.
        var drops = cy.Stage.a_vReinforceMaterialData!;
        cy.Fight(until: () => drops.a_iReceiveIndex > 0, seconds: 120);
        Assert.Equal(TokensOfBoss, drops.a_DicLog[KQ_ResourceType.ancient_token]);
    }

    [Theory]
    [InlineData(0.05f)]
    [InlineData(0.15f)]
    [InlineData(0.3f)]
    [InlineData(0.5f)]
    public void A_connection_loss_at_any_point_between_two_waves_leaves_the_stage_playable(float secondsAfterLastHit)
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);

        // The room confirms after 0.2 seconds that the monsters are dead. The connection breaks before or after that.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        KillMonsters(player);
        player.Wait(secondsAfterLastHit);
        Disconnect(player);

        // The game connects again by itself. Then the other waves come, and at last the boss.
        WaitForReconnection(player);
        player.WaitFor(() => player.Stage.CanPlay());
        SkipToBoss(player);
    }

    /// <summary>The next wave comes when the service has confirmed that all monsters are dead.</summary>
    [Fact]
    public void The_next_wave_comes_even_if_the_dead_monsters_disappear_before_the_service_replies()
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        KillMonsters(player);
        player.Step();

        // The reply is late, and the game removes the dead monsters meanwhile.
        Scenario.Faults.Delay = TimeSpan.FromSeconds(20);
        player.WaitFor(() => AreDeadMonstersGone());

        Scenario.Faults.Delay = TimeSpan.Zero;
        player.WaitFor(() => GetMonsters(player).Count == SecondWaveSize, frames: 1200, Player.FightFrameSeconds);

        // Of all units, only monsters have spawn data.
        bool AreDeadMonstersGone() => player.Stage.a_dicUNIT.Values.All(unit => unit.a_vSpawnData == null);
    }

    [Fact]
    public void A_reconnecting_player_does_not_bring_back_a_wave_that_was_already_beaten()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo");
        EnterTogether(ada, bo);

        // Ada kills the first wave. Bo sees that, but loses the connection before the second wave appears.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        KillMonsters(ada);
        bo.WaitFor(() => GetMonsters(bo).Count == 0);
        bo.Step(3);
        Scenario.Disconnect(bo);
        Scenario.Faults.Delay = TimeSpan.Zero;

        // Ada also kills the second wave, while Bo is still away.
        SkipToBoss(ada);
        Assert.False(bo.IsConnectedTo(GROUP_TYPE.GAME_ROOM));

        // Bo's game connects again by itself. Nothing but the boss is there, for both players.
        ada.WaitFor(() => Sees(ada, bo).Exists());
        ada.Wait(3);
        Assert.Equal([BossId], GetMonsters(ada).Select(monster => monster.a_iID));
        AssertSeeTheSameUnits(ada, bo);
    }

    /// <summary>If more than 200 messages are waiting for a game, it closes its connection and starts again.</summary>
    [Fact]
    public void A_game_that_falls_too_far_behind_the_messages_of_the_room_reconnects()
    {
        const int TooManyMessages = 250;

        // In most tests, the room waits for each frame of the game. Here the game must be able to fall behind.
        Scenario.RealTime = true;
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);

        // The room sends all of these messages back, but the game runs no frame in which it could read them.
        for (int i = 0; i < TooManyMessages; i++)
            player.HeroInStage.SendCC_UNIT(bDeleted: false, bCheckREV: false);
        bool isDisconnected = SpinWait.SpinUntil(
            () => !player.IsConnectedTo(GROUP_TYPE.GAME_ROOM),
            TimeSpan.FromSeconds(30)
        );
        Assert.True(isDisconnected);

        // After the game has connected again, the fight goes on until the boss appears.
        WaitForReconnection(player);
        SkipToBoss(player);
    }

    /// <summary>During a fight, the game saves now and then what the hero has earned since the last time.</summary>
    [Fact]
    public void Earnings_are_paid_in_full_and_only_once_if_the_account_reloads_during_a_fight()
    {
        const int SavedGold = 200;
        const int UnsavedGold = 30;
        const int GoldAfterReload = 4;
        var player = Enter(Hero("Ada"));
        var hero = player.HeroRecord;
        long oldGold = player.Account.a_lGold;

        // The first gold is saved before the account reloads, but the later earnings are not.
        EarnAndSaveGold(player, SavedGold);
        hero.AddGold(UnsavedGold);
        hero.AddEXP(70, fEventEXP: 0);

        // Pretend that the service has paid 40 points of experience for an earlier stage, but its reply was lost. So
        // the game does not know of them before the account reloads.
        hero.a_lEXP -= 40;
        player.Run(player.Account.Load(onFinish: null));

        // Later, the game saves everything that is not saved yet.
        hero.AddGold(GoldAfterReload);
        player.Run(player.Stage.SaveEarnings(onFinish: null));

        // All gold is paid once, and the service has the same gold and experience as the game.
        Assert.Equal(oldGold + SavedGold + UnsavedGold + GoldAfterReload, player.Account.a_lGold);
        player.AssertSameDataAsService();
    }

    /// <summary>The game sends dropped items to the room, which saves them. A boost adds copies of some.</summary>
    [Fact]
    public void Dropped_items_and_their_copies_are_saved_once_despite_a_lost_connection()
    {
        var player = Enter(Hero("Ada"));
        player.Picture("entered");
        long account = IdOf(player);
        var oldItems = GetSavedItems(account);

        // A monster drops the first item, which the room saves.
        DropItem(player);
        player.WaitFor(() => IsEverythingSaved(player));
        var drops = player.HeroRecord.a_vStageITEMs[0];
        var firstItem = drops[0];

        // While the connection is lost, a boost adds a copy of the first item, and a monster drops a second item.
        Disconnect(player);
        drops.Add(KQ_ItemBase.CreateItem<KQ_ItemBase>(firstItem.a_vItemData)!);
        DropItem(player);
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && IsEverythingSaved(player));

        // After a lost connection, the game may send an item again, because it can't know whether the room has it.
        SendItem(player, firstItem);

        // The first item, its copy and the second item are saved once each.
        var expectedItems = drops.Select(DescribeItem).Order().ToList();
        Assert.Equal(3, expectedItems.Count);
        QuitAndRestartService(player);
        Assert.Equal(expectedItems, GetSavedItems(account).Except(oldItems).Order());
    }

    [Fact]
    public void A_reconnecting_player_sees_the_current_state_of_the_fight()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        Scenario.Disconnect(bo);
        ada.WaitFor(() => !Sees(ada, bo).Exists());

        // While Bo is away, Ada wounds one monster and kills another.
        var monsters = GetMonsters(ada);
        ada.ReportHit(monsters[0], damage: 77);
        ada.ReportHit(monsters[1], damage: monsters[1].a_iHP);

        // Bo's game connects again by itself.
        ada.WaitFor(() => Sees(ada, bo).Exists());
        AssertSeeTheSameUnits(ada, bo);
        Assert.Equal(FirstWaveSize - 1, GetMonsters(bo).Count);
    }

    [Fact]
    public void Four_players_with_network_delay_see_the_same_units_and_the_same_number_of_kills()
    {
        // Two waves and the boss.
        const int AllMonsters = FirstWaveSize + SecondWaveSize + 1;
        var players = EnterWithFourPlayersAndNetworkDelay();
        var ada = players[0];

        // In the middle of the fight against the boss, all players see the same.
        ada.Fight(until: () => FindBoss(ada)?.a_fHPpercentage < 70, seconds: 200);
        ada.Picture("four");
        AssertSeeTheSameUnits(players);

        // At the end, all players see four heroes, no monsters, and the same number of kills.
        ada.Fight(until: () => players.All(player => CountKills(player) == AllMonsters), seconds: 200);
        ada.Wait(3);
        AssertSeeTheSameUnits(players);
        Assert.All(players, player => Assert.Equal(AllMonsters, CountKills(player)));
        Assert.All(players, player => Assert.Equal(players.Length, player.Stage.a_vDicCHARs.Count));
        Assert.All(players, player => Assert.Empty(GetMonsters(player)));
    }

    [Fact]
    public void When_a_hero_drinks_potions_all_players_see_and_hear_it_and_the_service_charges_for_them()
    {
        var ada = StartWithPotions();
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        var hero = ada.HeroInStage;
        var whatBoSees = Sees(bo, ada)!;
        int oldPotions = ada.Account.a_iHPPotion;

        // Ada's hero loses half of the health, which Bo sees.
        ada.ReportHit(hero, damage: hero.a_iMaxHP / 2);
        ada.WaitFor(() => whatBoSees.a_fHPpercentage <= 50);

        // The hero drinks potions. Bo sees that the health rises, and both players hear one sound.
        var heardByAda = RecordSounds(ada);
        var heardByBo = RecordSounds(bo);
        ada.Press(Key.Q);
        ada.WaitFor(() => whatBoSees.a_fHPpercentage > 55 && ada.Account.a_iHPPotion < oldPotions);
        Assert.Single(heardByAda.PlayedSounds, sound => sound.Name == "potion");
        Assert.Single(heardByBo.PlayedSounds, sound => sound.Name == "potion");

        // The service has charged as many potions as the game.
        Assert.Equal(ada.Account.a_iHPPotion, GetSavedAmount(IdOf(ada), KQ_ResourceType.hp_potion));

        static RecordingSpeaker RecordSounds(Player player) =>
            player.InGame(() => (RecordingSpeaker)(Sounds.Output = new RecordingSpeaker()));
    }

    [Fact]
    public void All_players_see_a_hero_die_revive_and_reach_the_next_level()
    {
        var ada = StartBeforeLevel21();
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        var hero = ada.HeroInStage;
        var whatBoSees = Sees(bo, ada)!;

        // Ada's hero dies.
        ada.ReportKill(hero);
        ada.WaitFor(() => whatBoSees.IsDead() && ada.HasResultWindow);
        ada.Picture("fallen", afterSeconds: 1.5f);

        // Ada chooses to revive her hero. "IsDie" is true as long as a hero has no health.
        ada.Stage.a_vResultUI!.OnRevival();
        ada.WaitFor(() => !whatBoSees.IsDie() && !hero.IsDie() && !ada.HasResultWindow, frames: 1200);

        // The hero lacks one point of experience to level 21. So the first killed monster is enough.
        ada.Fight(until: () => whatBoSees.a_vUnitBaseDB!.a_iLevel == 21, seconds: 60);
        AssertSeeTheSameUnits(ada, bo);
    }

    [Fact]
    public void Gold_and_levels_earned_in_a_shared_fight_are_saved_if_the_player_quits_and_the_service_restarts()
    {
        var player = StartBeforeLevel21();
        long account = IdOf(player);
        long oldGold = player.Account.a_lGold;

        // The hero earns gold and reaches level 21 on the way to the boss.
        Enter(player).Fight(until: () => FindBoss(player).Exists(), seconds: 120);
        player.StopAutoPlay();
        long earnedGold = player.HeroRecord.GetTotalStageGold();
        Assert.True(earnedGold > 0);

        // Send the earnings to the room, as the game does once a minute, and wait until the room has saved them.
        player.WaitFor(() => IsEverythingSaved(player));
        player.Stage.a_vGamePanel!.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: 0);
        player.WaitFor(() => IsEverythingSaved(player));

        QuitAndRestartService(player);

        long savedGold = GetSavedAmount(account, KQ_ResourceType.gold);
        Assert.True(savedGold >= oldGold + earnedGold, $"Only {savedGold} gold is saved");
        int savedLevel = Scenario.InService(service => Service.Hero.FindCurrent(service, account)!.Level);
        Assert.True(savedLevel >= 21, $"Only level {savedLevel} is saved");
    }

    [Fact]
    public void A_player_who_joins_later_sees_a_dead_hero_lying_on_the_ground()
    {
        const int Falling = KQ_AnimatableUnit.m_iAnimDie;
        const int Lying = KQ_AnimatableUnit.m_iAnimDead;
        var ada = Hero("Ada");
        var bo = Hero("Bo");
        Enter(ada).ReportKill(ada.HeroInStage);
        ada.WaitFor(() => ada.HeroInStage.a_iActiveAnimState == Lying);

        // The animations of a dead hero are numbered from Falling to Lying. Bo's game must begin with the last one, so
        // that the hero does not fall once more.
        Enter(bo).WaitFor(() => Sees(bo, ada)?.a_iActiveAnimState is >= Falling);
        Assert.Equal(Lying, Sees(bo, ada)!.a_iActiveAnimState);
    }

    /// <summary>A shared fight goes on while a player has opened the pause window.</summary>
    [Fact]
    public void A_hero_who_dies_behind_the_pause_window_is_offered_a_revival()
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        player.PauseStage();

        player.ReportKill(player.HeroInStage);

        player.WaitFor(() => player.CanTap("revive"));
        player.Picture("fallen_behind_a_pause", afterSeconds: 1);
    }

    /// <summary>When a hero dies, a window with the button "Revive" opens.</summary>
    [Fact]
    public void The_revive_window_does_not_hold_back_a_player_who_is_already_leaving()
    {
        // In most tests, each frame waits until all replies have arrived. Here the fight must go on meanwhile.
        Scenario.RealTime = true;
        var player = HeroInLiveRaid("Ada");
        Enter(player).WaitFor(() => player.CanTap("pause") && player.Account.IsSyncAPI());

        // The player leaves through the pause window. First the game must save the earnings, and the test delays that.
        player.PauseStage();
        var pauseWindow = player.Stage.a_vResultUI!;
        var sendRequests = HoldBackRequests();
        player.Tap("exit");

        // Meanwhile the hero dies. Only one such window can be open, and that is still the pause window.
        player.ReportKill(player.HeroInStage);
        player.WaitFor(() => player.HeroInStage.IsDead());
        player.Wait(0.5f);
        Assert.Same(pauseWindow, player.Stage.a_vResultUI);

        // As soon as the earnings are saved, the game returns to the town.
        sendRequests();
        player.WaitFor(() => player.IsInTown, Player.FramesToAScene);
    }

    /// <summary>A new level restores the full health of a living hero.</summary>
    [Fact]
    public void A_level_gained_at_death_counts_but_restores_no_health_before_the_revival()
    {
        var ada = StartBeforeLevel21();
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        var hero = ada.HeroInStage;
        var whatBoSees = Sees(bo, ada)!;

        // The hero dies, and gets the experience for the next level in the same moment.
        ada.ReportKill(hero);
        EarnExperience(hero, 40);
        ada.WaitFor(() => whatBoSees.IsDead() && whatBoSees.a_vUnitBaseDB!.a_iLevel == 21 && ada.HasResultWindow);

        // Both players see a hero with the new level, but without health.
        ada.Wait(1);
        Assert.Equal(21, hero.a_vUnitBaseDB!.a_iLevel);
        Assert.Equal(0, hero.a_iHP);
        Assert.Equal(0, whatBoSees.a_iHP);

        // The revival brings the full health of the new level.
        ada.Stage.a_vResultUI!.OnRevival();
        ada.WaitFor(() => !hero.IsDie() && !whatBoSees.IsDie(), frames: 1200);
        Assert.Equal(hero.a_iMaxHP, hero.a_iHP);
        Assert.Equal(hero.a_iMaxHP, whatBoSees.a_iHP);
    }

    /// <summary>A hero reaches a new level only when the room has confirmed it.</summary>
    [Fact]
    public void A_level_up_request_lost_with_the_connection_is_sent_again()
    {
        const int Experience = 40;
        var player = Enter(StartBeforeLevel21());
        var hero = player.HeroRecord;
        long oldExperience = hero.a_lEXP;

        // The hero has enough experience for level 21, but the connection breaks before the room confirms the level.
        Scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        EarnExperience(player.HeroInStage, Experience);
        player.Step(2);
        Disconnect(player);
        Assert.Equal(20, hero.a_iLevel);

        // The game connects again by itself, and asks once more.
        Scenario.Faults.Delay = TimeSpan.Zero;
        player.WaitFor(() => hero.a_iLevel == 21);

        // The experience is counted once. The hero gets a random amount, which can be a bit lower or higher.
        player.Wait(1);
        Assert.InRange(hero.a_lEXP - oldExperience, Experience * 0.5, Experience * 1.5);
    }

    [Theory]
    [InlineData(0.05f)] // The request is on its way to the room.
    [InlineData(0.25f)] // The reply is on its way to the game.
    [InlineData(0.35f)] // The reply has almost arrived.
    public void Potions_heal_and_are_charged_once_if_the_connection_breaks_before_the_reply(float secondsUntilLoss)
    {
        var player = EnterWithPotionsAndHalfOfHealth();
        var hero = player.HeroInStage;

        // One press drinks as many potions as the hero needs. The room would get the request after 0.2 seconds, and the
        // game would get the reply after 0.4 seconds. Before that, the connection breaks.
        int expectedPotions = player.Account.a_iHPPotion - CountNeededPotions(hero);
        Scenario.Faults.Delay = TimeSpan.FromSeconds(0.4);
        player.Press(Key.Q);
        player.Wait(secondsUntilLoss);
        Disconnect(player);
        Scenario.Faults.Delay = TimeSpan.Zero;

        // The game connects again by itself, and the potions heal the hero.
        WaitForReconnection(player);
        player.WaitFor(() => hero.a_fHPpercentage > 55);
        player.Wait(1);
        Assert.Equal(expectedPotions, player.Account.a_iHPPotion);
        Assert.Equal(expectedPotions, GetSavedAmount(IdOf(player), KQ_ResourceType.hp_potion));
    }

    private static void AssertSeesAlly(Player viewer, Player ally)
    {
        string gearAndStats = DescribeHero(ally.HeroInStage);
        var whatViewerSees = Sees(viewer, ally)!;
        Assert.Equal(gearAndStats, DescribeHero(whatViewerSees));
        Assert.Equal(KQ_RelationType.alliance, whatViewerSees.a_eRelationType);
    }

    /// <summary>Lets the hero run to the right until the condition is true.</summary>
    private static void Run(Player player, Func<bool> until)
    {
        player.InputQueue.KeyDown(Key.D);
        player.WaitFor(until);
        player.InputQueue.KeyUp(Key.D);
    }

    private static void WalkAwayFrom(Vector3 position, Player player)
    {
        var hero = player.HeroInStage.Owner;
        Run(player, until: () => Vector3.Distance(position, hero.Position) > 4);
        player.Step();
    }

    /// <summary>Enters a stage without monsters, so that a hero on automatic play does not go to them.</summary>
    private Player EnterAndRemoveMonsters()
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        GetMonsters(player).ForEach(monster => monster.Owner.Destroy());
        return player;
    }

    /// <summary>Lets a player leave, and waits until the games of the others can take over the monsters.</summary>
    private void QuitAndWait(Player leaver, long idOfLeaver, Player viewer)
    {
        Scenario.QuitGame(leaver);
        viewer.WaitFor(() => !viewer.Stage.FindCHAR(idOfLeaver).Exists());
        viewer.Wait(KQ_UnitBase.m_fHostDELAY + 0.1f);
    }

    /// <summary>True if this game only shows the monster, because another player's game moves it.</summary>
    private static bool IsMovedByOtherGame(KQ_UnitBase monster) => monster.CanREV();

    /// <summary>Earns gold, and waits until the room has saved it.</summary>
    private static void EarnAndSaveGold(Player player, int amount)
    {
        var panel = player.Stage.a_vGamePanel!;
        player.HeroRecord.AddGold(amount);
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: 0);
        player.WaitFor(() => panel.GetSavedGold() == amount);
    }

    /// <summary>Does what the game does when a monster drops an item for the player's hero.</summary>
    private static void DropItem(Player player) =>
        player.HeroInStage.AddDropITEM(player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!);

    private static void SendItem(Player player, KQ_ItemBase item)
    {
        player.Stage.a_vGamePanel!.SendPacket_Item(player.Room, item);
        player.Step();
    }

    /// <summary>True if the room has saved all earnings that the game has sent.</summary>
    private static bool IsEverythingSaved(Player player) => player.Stage.a_vGamePanel!.a_dicSavePacket.Count == 0;

    private void QuitAndRestartService(Player player)
    {
        Scenario.QuitGame(player);
        Scenario.Service.Restart();
    }

    /// <summary>Lets four players fight with automatic play, whose messages take different times.</summary>
    private Player[] EnterWithFourPlayersAndNetworkDelay()
    {
        Player[] players =
        [
            Hero("Ada", slot: 0, level: 14),
            Hero("Bo", slot: 1, level: 14),
            Hero("Cy", slot: 2, level: 14),
            Hero("Di", slot: 0, level: 14),
        ];
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(150);
        Scenario.Faults.Jitter = TimeSpan.FromMilliseconds(80);
        Array.ForEach(players, player => Enter(player));
        Array.ForEach(players, player => player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active);
        return players;
    }

    /// <summary>Returns how many monsters all heroes have killed, as this player sees it.</summary>
    private static int CountKills(Player viewer) => viewer.Stage.a_vDicCHARs.Values.Sum(hero => hero.a_iMonsterKILL);

    private Player EnterWithPotionsAndHalfOfHealth()
    {
        var player = Enter(StartWithPotions());
        player.WaitForFight();
        WaitForFirstWave(player);
        var hero = player.HeroInStage;
        player.ReportHit(hero, damage: hero.a_iMaxHP / 2);
        player.WaitFor(() => hero.a_fHPpercentage <= 50);
        return player;
    }

    private Player StartWithPotions() =>
        Scenario.StartHero(level: 20, nickname: "Ada", prepare: (_, ledger) =>
            ledger.Grant(KQ_ResourceType.hp_potion, 500)
        );

    /// <summary>Starts a player whose hero lacks one experience point to level 21.</summary>
    private Player StartBeforeLevel21() =>
        Scenario.StartHero(level: 20, nickname: "Ada", prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.ExpToLevelData(hero.Experience)!.a_lTotalEXP - hero.Experience - 1)
        );

    /// <summary>Gives a hero the experience for a monster that nobody else has hit.</summary>
    private static void EarnExperience(KQ_CharacterCtrl hero, int points) => hero.AddEXP(points, iDamage: 1, iMaxHP: 1);

    private static int CountNeededPotions(KQ_CharacterCtrl hero)
    {
        float missingHealth = hero.a_iMaxHP - hero.a_iHP;
        return (int)MathF.Ceiling(missingHealth / KQ_FormulaData.GetRecoveryAmountPerPotion());
    }

    private static string DescribeHero(KQ_CharacterCtrl hero)
    {
        var record = hero.a_vCharacterDB!;
        var gear = Enum.GetValues<KQ_EquipPart>().Select(part => record.GetGearItem(part)?.a_vItemData!.a_iID);
        var skills = record.GetActiveCharSLOTSKILLs()!.Select(skill => skill?.a_iID);
        return $"""
            {hero.m_strNickName}, level {hero.a_vUnitBaseDB!.a_iLevel}, {hero.a_iMaxHP} health
            attack {hero.a_vUnitBaseDB.GetSTAT(KQ_StatType.AP)}
            defence {hero.a_vUnitBaseDB.GetSTAT(KQ_StatType.DP)}
            gear {string.Join(", ", gear)}
            skills {string.Join(", ", skills)}
            """;
    }

    private static bool IsUsingSkill(KQ_CharacterCtrl hero) =>
        hero.a_vActiveSkill?.GetSkillGROUP() is > KQ_SkillGroup.Basic and < KQ_SkillGroup.Active_Ancient;

    private static string DescribeItem(KQ_ItemBase item) =>
        $"{item.a_lGUID} {item.a_vItemData!.a_iID} {item.a_eGrade} "
        + $"{string.Join(',', item.a_dicItemOptions.Keys.Order())}";

    /// <summary>Describes all items that the service has saved for the current hero of an account.</summary>
    private List<string> GetSavedItems(long account) =>
        Scenario.InService(service =>
            Service.Hero.FindCurrent(service, account)!.Record.a_vITEMs.Select(DescribeItem).ToList()
        );

    private long GetSavedAmount(long account, KQ_ResourceType type) =>
        Scenario.InService(service => new Ledger(service, account, reason: "").AmountOf(type));

    /// <summary>Holds back all requests of the current player, until the test calls the returned action.</summary>
    private static Action HoldBackRequests()
    {
        var transport = Web.Transport;
        var canSend = new TaskCompletionSource();
        Web.Transport = async (request, abort) =>
        {
            await canSend.Task;
            return await transport(request, abort);
        };
        return canSend.SetResult;
    }
}
