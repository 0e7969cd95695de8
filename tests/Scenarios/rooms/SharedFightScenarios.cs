using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Several players fight in the same room. All must see the same, even if they arrive late or lose the connection.
/// </summary>
public sealed class SharedFightScenarios : SharedStage
{
    [Fact]
    public void Players_see_each_others_gear_stats_movement_dodges_and_skills()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        EnterTogether(ada, bo);
        Assert.Equal(Describe(bo.HeroInStage), Describe(Sees(ada, bo)!));
        Assert.Equal(Describe(ada.HeroInStage), Describe(Sees(bo, ada)!));
        Assert.Equal(KQ_RelationType.alliance, Sees(ada, bo)!.a_eRelationType);
        Assert.Equal(KQ_RelationType.alliance, Sees(bo, ada)!.a_eRelationType);
        Assert.Contains(ada.Ask(() => KQ_ChattingMGR.a_inst.a_vChatLog), line =>
            line.a_strMSG.Contains("Bo has joined")
        );

        // Bo runs some metres, and Ada sees his hero arrive at the same place.
        var bosHero = bo.HeroInStage.Owner;
        var whatAdaSees = Sees(ada, bo)!;
        var start = bosHero.Position;
        bo.Feed.KeyDown(Key.D);
        bo.WaitFor(() => Vector3.Distance(start, whatAdaSees.Owner.Position) > 3);
        bo.Feed.KeyUp(Key.D);
        bo.WaitFor(() => Vector3.Distance(bosHero.Position, whatAdaSees.Owner.Position) < 0.3f);

        // Bo dodges, and later uses a skill in the fight.
        bo.Press(Key.Space);
        bo.WaitFor(() => whatAdaSees.GetCurrentAnimState() == KQ_AnimatableUnit.m_iAnimDodge);

        bo.Fight(until: () => IsUsingSkill(whatAdaSees), seconds: 30);
        ada.Picture("two");

        static string Describe(KQ_CharacterCtrl hero)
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

        static bool IsUsingSkill(KQ_CharacterCtrl hero) =>
            hero.a_vActiveSkill?.GetSkillGROUP() is > KQ_SkillGroup.Basic and < KQ_SkillGroup.Active_Ancient;
    }

    [Fact]
    public void All_players_see_the_monsters_in_the_same_places()
    {
        const int MonsterOfSecondWave = 10201;
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        EnterTogether(ada, bo);

        // Fight until both players see the second wave.
        ada.Fight(
            until: () =>
                FindMonster(ada, MonsterOfSecondWave).Exists() && FindMonster(bo, MonsterOfSecondWave).Exists(),
            seconds: 60
        );

        AssertSeeTheSameUnits(ada, bo);
        ada.WaitFor(() => GetMonsters(ada).TrueForAll(monster => IsNear(monster, FindMonster(bo, monster.a_iID))));

        static bool IsNear(KQ_UnitBase monster, KQ_UnitBase? copy) =>
            copy != null && Vector3.Distance(monster.Owner.Position, copy.Owner.Position) < 1.5f;
    }

    [Fact]
    public void Automatic_play_returns_to_its_fixed_position_until_the_player_sets_another()
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        var hero = player.HeroInStage.Owner;

        // Without monsters, the hero only walks to the fixed position.
        GetMonsters(player).ForEach(monster => monster.Owner.Destroy());

        // Fix the position, and turn on automatic play. Only then there is a button that sets another position.
        player.Tap("free");
        player.Wait(0.5f);
        Assert.False(player.CanTap("pick"));
        player.Press(Key.T);

        var fixedPosition = hero.Position;
        WalkAway();
        player.WaitFor(() => Vector3.Distance(fixedPosition, hero.Position) < 1.2f);

        // Walk away again, and set the new position. Now the hero stays there.
        WalkAway();
        fixedPosition = hero.Position;
        player.Tap("pick");
        player.Picture("holding");
        player.Wait(3);
        Assert.InRange(Vector3.Distance(fixedPosition, hero.Position), 0, 1.2f);

        void WalkAway()
        {
            player.Feed.KeyDown(Key.D);
            player.WaitFor(() => Vector3.Distance(fixedPosition, hero.Position) > 4);
            player.Feed.KeyUp(Key.D);
            player.Step();
        }
    }

    [Fact]
    public void A_latecomer_sees_the_damage_that_others_have_done_to_the_boss()
    {
        var ada = Hero("Ada");
        var latecomer = Hero("Cy", slot: 1);
        SkipToBoss(Enter(ada));
        var boss = FindBoss(ada)!;

        // Ada loses some health, and takes half of the boss's health.
        ada.Strike(ada.HeroInStage, damage: 1234);
        ada.Strike(boss, damage: boss.a_iMaxHP / 2);
        ada.WaitFor(() => boss.a_iHP < boss.a_iMaxHP);

        Enter(latecomer).WaitFor(() => GetDamageOf(ada) != null);

        AssertSeeTheSameUnits(ada, latecomer);

        // Only the boss is left, and the latecomer knows who has done how much damage to it.
        Assert.Equal([FindBoss(latecomer)!], GetMonsters(latecomer));
        Assert.Equal(boss.a_iMaxHP / 2, GetDamageOf(ada));

        int? GetDamageOf(Player attacker) =>
            FindBoss(latecomer)?.a_dicMonSpawnDamage is { } damages
            && damages.TryGetValue(IdOf(attacker), out int damage)
                ? damage
                : null;
    }

    [Fact]
    public void If_the_player_whose_game_moves_the_boss_leaves_another_can_kill_the_boss_alone_for_its_drop()
    {
        var ada = Hero("Ada");
        var cy = Hero("Cy", slot: 1);
        long idOfAda = IdOf(ada);
        SkipToBoss(Enter(ada));
        ada.Strike(FindBoss(ada)!, damage: FindBoss(ada)!.a_iMaxHP / 2);
        Enter(cy).WaitFor(() => FindBoss(cy).Exists() && Sees(cy, ada).Exists());
        var boss = FindBoss(cy)!;

        // Ada's game moves the boss, and tells Cy's game so.
        ada.Stage.a_dicUNIT[BossId].SendCC_UNIT(bDeleted: false, bCheckREV: false);
        cy.WaitFor(() => boss.a_lHostID == idOfAda);

        Scenario.Quit(ada);
        cy.WaitFor(() => !cy.Stage.FindCHAR(idOfAda).Exists());

        // Some time later, Cy's game moves the boss, and follows no other game any more.
        cy.Wait(KQ_UnitBase.m_fHostDELAY + 0.1f);
        Assert.False(boss.CanREV());

        // The drops arrive when the boss is dead. This boss drops 30 tokens.
        var drops = cy.Stage.a_vReinforceMaterialData!;
        cy.Fight(until: () => drops.a_iReceiveIndex > 0, seconds: 120);
        Assert.Equal(30, drops.a_DicLog[KQ_ResourceType.ancient_token]);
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

        // The room needs a moment to reply that the monsters are dead. The connection breaks before or after that.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        KillMonsters(player);
        player.Wait(secondsAfterLastHit);

        Disconnect(player);
        player.Picture("lost");
        Assert.True(player.Shows("Connection lost. Reconnecting"));

        WaitForReconnection(player);
        player.WaitFor(() => player.Stage.CanPlay());
        SkipToBoss(player);
    }

    [Fact]
    public void The_next_wave_comes_even_if_the_dead_monsters_are_gone_before_the_service_replies()
    {
        const int SecondWaveSize = 6;
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        KillMonsters(player);
        player.Step();

        // From now on, replies are late. The dead monsters disappear meanwhile.
        Scenario.Faults.Delay = TimeSpan.FromSeconds(20);
        player.WaitFor(() => player.Stage.a_dicUNIT.Values.All(unit => unit.a_vSpawnData == null));

        Scenario.Faults.Delay = TimeSpan.Zero;
        player.WaitFor(() => GetMonsters(player).Count == SecondWaveSize, frames: 1200, Player.FightFrame);
    }

    [Fact]
    public void A_reconnecting_player_does_not_bring_back_a_wave_that_was_already_beaten()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo");
        EnterTogether(ada, bo);

        // Ada kills the first wave. Bo is disconnected before the next one appears, and Ada goes on to the boss.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        KillMonsters(ada);
        bo.WaitFor(() => GetMonsters(bo).Count == 0);
        bo.Step(3);
        Scenario.Disconnect(bo);
        Scenario.Faults.Delay = TimeSpan.Zero;
        SkipToBoss(ada);
        Assert.False(bo.IsOnline(GROUP_TYPE.GAME_ROOM));

        ada.WaitFor(() => Sees(ada, bo).Exists());
        ada.Wait(3);

        Assert.Equal([BossId], GetMonsters(ada).Select(monster => monster.a_iID));
        AssertSeeTheSameUnits(ada, bo);
    }

    [Fact]
    public void A_client_that_stalls_under_a_flood_of_records_reconnects()
    {
        Scenario.RealTime = true;
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);

        // The room sends all of these back, but the game runs no frame in which it could read them.
        for (int i = 0; i < 250; i++)
            player.HeroInStage.SendCC_UNIT(bDeleted: false, bCheckREV: false);
        bool isDisconnected = SpinWait.SpinUntil(
            () => !player.IsOnline(GROUP_TYPE.GAME_ROOM),
            TimeSpan.FromSeconds(30)
        );
        Assert.True(isDisconnected);

        WaitForReconnection(player);
        SkipToBoss(player);
    }

    [Fact]
    public void Earnings_are_paid_in_full_and_only_once_if_the_account_reloads_during_a_fight()
    {
        var player = Enter(Hero("Ada"));
        var hero = player.HeroRecord;
        var panel = player.Stage.a_vGamePanel!;
        long oldGold = player.Account.a_lGold;

        // The first gold is saved during the fight, and more follows.
        hero.AddGold(200);
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: 0);
        player.WaitFor(() => panel.GetSavedGold() == 200);
        hero.AddGold(30);
        hero.AddEXP(70, fEventEXP: 0);

        // The reply to an earlier payment was lost, so the game knows of less experience than the service has saved.
        hero.a_lEXP -= 40;

        // The account reloads, and the hero finds a little more. Then the game saves everything.
        player.Run(player.Account.Load(onFinish: null));
        hero.AddGold(4);
        player.Run(player.Stage.SaveEarnings(onFinish: null));

        Assert.Equal(oldGold + 200 + 30 + 4, player.Account.a_lGold);
        player.AssertInSync();
    }

    [Fact]
    public void Dropped_items_and_their_boost_copies_are_saved_once_despite_a_lost_connection()
    {
        var player = Enter(Hero("Ada"));
        player.Picture("entered");
        long account = IdOf(player);
        var panel = player.Stage.a_vGamePanel!;
        var dropGroup = player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!;
        var oldItems = GetSavedItems();

        // The hero finds the first item, and the game sends it to the room, which saves it.
        player.HeroInStage.AddDropITEM(dropGroup);
        player.WaitFor(() => panel.a_dicSavePacket.Count == 0);

        // While the room is disconnected, a boost adds a copy of the first item, and the hero finds a second one.
        Disconnect(player);
        var drops = player.HeroRecord.a_vStageITEMs[0];
        drops.Add(KQ_ItemBase.CreateItem<KQ_ItemBase>(drops[0].a_vItemData)!);
        player.HeroInStage.AddDropITEM(dropGroup);
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM) && panel.a_dicSavePacket.Count == 0);

        // The game sends the first item again, because it can't know whether it has arrived.
        panel.SendPacket_Item(player.Room, drops[0]);
        player.Step();

        // Each of the three items must be saved once: the first one, its copy and the second one.
        var expectedItems = drops.Select(Describe).Order().ToList();
        Assert.Equal(3, expectedItems.Count);
        Scenario.Quit(player);
        Scenario.Service.Restart();
        Assert.Equal(expectedItems, GetSavedItems().Except(oldItems).Order());

        List<string> GetSavedItems() =>
            Scenario.InService(service =>
                Service.Hero.FindCurrent(service, account)!.Record.a_vITEMs.Select(Describe).ToList()
            );

        static string Describe(KQ_ItemBase item) =>
            $"{item.a_lGUID} {item.a_vItemData!.a_iID} {item.a_eGrade} "
            + $"{string.Join(',', item.a_dicItemOptions.Keys.Order())}";
    }

    [Fact]
    public void A_reconnecting_player_sees_the_current_state_of_the_fight()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        Scenario.Disconnect(bo);
        ada.WaitFor(() => !Sees(ada, bo).Exists());

        // Ada wounds one monster and kills another.
        var monsters = GetMonsters(ada);
        ada.Strike(monsters[0], damage: 77);
        ada.Strike(monsters[1], damage: monsters[1].a_iHP);

        ada.WaitFor(() => Sees(ada, bo).Exists());
        AssertSeeTheSameUnits(ada, bo);
        Assert.Equal(FirstWaveSize - 1, GetMonsters(bo).Count);
    }

    [Fact]
    public void Four_players_with_network_delay_end_with_the_same_units_and_kill_counts()
    {
        const int AllMonsters = 12;
        Player[] players =
        [
            Hero("Ada", slot: 0, level: 14),
            Hero("Bo", slot: 1, level: 14),
            Hero("Cy", slot: 2, level: 14),
            Hero("Di", slot: 0, level: 14),
        ];
        var ada = players[0];
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(150);
        Scenario.Faults.Jitter = TimeSpan.FromMilliseconds(80);
        Array.ForEach(players, player => Enter(player));
        Array.ForEach(players, player => player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active);

        // Compare what the players see in the middle of the fight against the boss, and at its end.
        ada.Fight(until: () => FindBoss(ada)?.a_fHPpercentage < 70, seconds: 200);
        ada.Picture("four");
        AssertSeeTheSameUnits(players);

        ada.Fight(until: () => players.All(HasSeenEnd), seconds: 200);
        ada.Wait(3);
        AssertSeeTheSameUnits(players);
        Assert.All(players, player => Assert.Equal(AllMonsters, CountKills(player)));
        Assert.All(players, player => Assert.Equal(players.Length, player.Stage.a_vDicCHARs.Count));
        Assert.All(players, player => Assert.Empty(GetMonsters(player)));

        // The end has come for a player when the drops of the boss arrive, or when all monsters count as killed.
        static bool HasSeenEnd(Player player) =>
            player.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0 || CountKills(player) == AllMonsters;

        static int CountKills(Player player) => player.Stage.a_vDicCHARs.Values.Sum(hero => hero.a_iMonsterKILL);
    }

    [Fact]
    public void Potions_are_seen_and_heard_by_all_players_and_charged_once()
    {
        var ada = StartWithPotions(500);
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        var hero = ada.HeroInStage;
        var whatBoSees = Sees(bo, ada)!;
        int oldPotions = ada.Account.a_iHPPotion;
        ada.Strike(hero, damage: hero.a_iMaxHP / 2);
        ada.WaitFor(() => whatBoSees.a_fHPpercentage <= 50);

        // From now on, record all sounds that the two players hear.
        var heardByAda = ListenTo(ada);
        var heardByBo = ListenTo(bo);

        // Drink potions.
        ada.Press(Key.Q);

        ada.WaitFor(() => whatBoSees.a_fHPpercentage > 55 && ada.Account.a_iHPPotion < oldPotions);
        Assert.Single(heardByAda.Heard, sound => sound.Name == "potion");
        Assert.Single(heardByBo.Heard, sound => sound.Name == "potion");
        Assert.Equal(ada.Account.a_iHPPotion, GetSavedAmount(IdOf(ada), KQ_ResourceType.hp_potion));

        static Ears ListenTo(Player player) => player.Ask(() => (Ears)(Sounds.Output = new Ears()));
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
        ada.Strike(hero);
        ada.WaitFor(() => whatBoSees.IsDead() && ada.HasResultWindow);
        ada.Picture("fallen", afterSeconds: 1.5f);

        // Ada chooses to revive her hero.
        ada.Stage.a_vResultUI!.OnRevival();
        ada.WaitFor(() => !whatBoSees.IsDie() && !hero.IsDie() && !ada.HasResultWindow, frames: 1200);

        // The first killed monster is enough for the next level.
        ada.Fight(until: () => whatBoSees.a_vUnitBaseDB!.a_iLevel == 21, seconds: 60);
        AssertSeeTheSameUnits(ada, bo);
    }

    [Fact]
    public void Gold_and_levels_earned_in_a_shared_fight_are_saved_if_the_player_quits_and_the_service_restarts()
    {
        var player = StartBeforeLevel21();
        long account = IdOf(player);
        long oldGold = player.Account.a_lGold;
        Enter(player).Fight(until: () => FindBoss(player).Exists(), seconds: 120);
        player.StopAutoPlay();
        long earnedGold = player.HeroRecord.GetTotalStageGold();
        Assert.True(earnedGold > 0);

        // Send the earnings to the room, as the game does once a minute.
        var panel = player.Stage.a_vGamePanel!;
        player.WaitFor(() => panel.a_dicSavePacket.Count == 0);
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: 0);
        player.WaitFor(() => panel.a_dicSavePacket.Count == 0);
        Scenario.Quit(player);
        Scenario.Service.Restart();

        Assert.InRange(GetSavedAmount(account, KQ_ResourceType.gold), oldGold + earnedGold, long.MaxValue);
        int savedLevel = Scenario.InService(service => Service.Hero.FindCurrent(service, account)!.Level);
        Assert.InRange(savedLevel, 21, int.MaxValue);
    }

    [Fact]
    public void A_player_who_joins_later_sees_a_dead_hero_lying_on_the_ground()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo");
        Enter(ada).Strike(ada.HeroInStage);
        ada.WaitFor(() => ada.HeroInStage.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimDead);

        // The first animation that Bo sees must not be the fall.
        Enter(bo).WaitFor(() => Sees(bo, ada)?.a_iActiveAnimState is >= KQ_AnimatableUnit.m_iAnimDie);
        Assert.Equal(KQ_AnimatableUnit.m_iAnimDead, Sees(bo, ada)!.a_iActiveAnimState);
    }

    [Fact]
    public void A_hero_who_dies_behind_the_pause_window_is_offered_a_revival()
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        player.PauseStage();

        player.Strike(player.HeroInStage);

        player.WaitFor(() => player.CanTap("revive"));
        player.Picture("fallen_behind_a_pause", afterSeconds: 1);
    }

    [Fact]
    public void A_hero_who_dies_while_leaving_is_not_held_back_by_the_revive_window()
    {
        // In most tests, each frame waits until all replies have arrived. Here the fight must go on meanwhile.
        Scenario.RealTime = true;
        var player = Hero("Ada");

        // The stage is a trial. Let it follow the rules of a live raid.
        SetModeOfTrial(player, KQ_StageType.realtimeraid);
        Enter(player).WaitFor(() => player.CanTap("pause") && player.Account.IsSyncAPI());
        player.PauseStage();
        var pauseWindow = player.Stage.a_vResultUI!;

        // The game saves the earnings before it leaves. This takes long, and meanwhile the hero dies.
        var canSend = HoldRequests();
        player.Tap("exit");
        player.Strike(player.HeroInStage);
        player.WaitFor(() => player.HeroInStage.IsDead());
        player.Wait(0.5f);
        Assert.Same(pauseWindow, player.Stage.a_vResultUI);

        // The earnings can be saved now, and the game returns to the town.
        canSend.SetResult();
        player.WaitFor(() => player.IsInTown, Player.FramesToAScene);
    }

    [Fact]
    public void A_level_gained_at_death_counts_but_restores_no_health_before_the_revival()
    {
        var ada = StartBeforeLevel21();
        var bo = Hero("Bo");
        EnterTogether(ada, bo);
        var hero = ada.HeroInStage;
        var whatBoSees = Sees(bo, ada)!;

        // The hero dies, and in the same moment gets 40 points of experience for a monster that only they have hit.
        ada.Strike(hero);
        hero.AddEXP(40, iDamage: 1, iMaxHP: 1);

        ada.WaitFor(() => whatBoSees.IsDead() && whatBoSees.a_vUnitBaseDB!.a_iLevel == 21 && ada.HasResultWindow);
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

    [Fact]
    public void A_level_up_request_lost_with_the_connection_is_sent_again()
    {
        var player = Enter(StartBeforeLevel21());
        var record = player.HeroRecord;
        long oldExperience = record.a_lEXP;

        // The hero gets enough experience for level 21. The room takes a second to confirm the new level, and the
        // connection breaks before that.
        Scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        player.HeroInStage.AddEXP(40, iDamage: 1, iMaxHP: 1);
        player.Step(2);
        Disconnect(player);
        Assert.Equal(20, record.a_iLevel);

        Scenario.Faults.Delay = TimeSpan.Zero;
        player.WaitFor(() => record.a_iLevel == 21);

        // The experience counts once. Twice would be 80 points.
        player.Wait(1);
        Assert.InRange(record.a_lEXP - oldExperience, 20, 60);
    }

    [Theory]
    [InlineData(0.05f)]
    [InlineData(0.25f)]
    [InlineData(0.35f)]
    public void Potions_whose_reply_is_lost_with_the_connection_heal_and_are_charged_once(float secondsUntilLoss)
    {
        var player = Enter(StartWithPotions(12));
        player.WaitForFight();
        WaitForFirstWave(player);
        var hero = player.HeroInStage;
        int oldPotions = player.Account.a_iHPPotion;
        player.Strike(hero, damage: hero.a_iMaxHP / 2);
        player.WaitFor(() => hero.a_fHPpercentage <= 50);

        // One press drinks as many potions as the hero needs, if there are enough.
        float missingHealth = hero.a_iMaxHP - hero.a_iHP;
        int neededPotions = (int)MathF.Ceiling(missingHealth / KQ_FormulaData.GetRecoveryAmountPerPotion());
        int potionsLeft = Math.Max(0, oldPotions - neededPotions);

        // The room replies after 0.4 seconds, and the connection breaks before that.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(400);
        player.Press(Key.Q);
        player.Wait(secondsUntilLoss);
        Scenario.Disconnect(player);
        Scenario.Faults.Delay = TimeSpan.Zero;
        player.WaitFor(() => !player.IsOnline(GROUP_TYPE.GAME_ROOM));
        WaitForReconnection(player);
        player.WaitFor(() => hero.a_fHPpercentage > 55);
        player.Wait(1);

        Assert.Equal(potionsLeft, player.Account.a_iHPPotion);
        Assert.Equal(potionsLeft, GetSavedAmount(IdOf(player), KQ_ResourceType.hp_potion));
    }

    private Player StartWithPotions(int count) =>
        Scenario.StartHero(level: 20, nickname: "Ada", prepare: (_, ledger) =>
            ledger.Pay(KQ_ResourceType.hp_potion, count)
        );

    /// <summary>Starts a player whose hero lacks one experience point to level 21.</summary>
    private Player StartBeforeLevel21() =>
        Scenario.StartHero(level: 20, nickname: "Ada", prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.ExpToLevelData(hero.Experience)!.a_lTotalEXP - hero.Experience - 1)
        );

    private long GetSavedAmount(long account, KQ_ResourceType type) =>
        Scenario.InService(service => new Ledger(service, account, reason: "").AmountOf(type));

    /// <summary>Holds back all requests of the current player, until the test sets the returned result.</summary>
    private static TaskCompletionSource HoldRequests()
    {
        var transport = Web.Transport;
        var canSend = new TaskCompletionSource();
        Web.Transport = async (request, abort) =>
        {
            await canSend.Task;
            return await transport(request, abort);
        };
        return canSend;
    }
}
