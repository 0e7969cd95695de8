using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class SharedFightScenarios : SharedStage
{
    [Fact]
    public void Players_see_each_others_gear_stats_movement_dodges_and_skills()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", slot: 2));
        Enter(ada);
        Enter(bo).WaitFor(() => Sees(bo, ada).Exists() && Sees(ada, bo).Exists() && Monsters(bo).Count == 5);

        foreach (var (viewer, seen) in new[] { (ada, bo), (bo, ada) })
        {
            var (copy, own) = (Sees(viewer, seen)!, seen.Stage.a_vMainChar!);
            Assert.Equal(Describe(own), Describe(copy));
            Assert.Equal(KQ_RelationType.alliance, copy.a_eRelationType);
        }

        Assert.Contains(ada.Ask(() => KQ_ChattingMGR.a_inst.a_vChatLog), line =>
            line.a_strMSG.Contains("Bo has joined")
        );
        var (hero, shown) = (bo.Stage.a_vMainChar!, Sees(ada, bo)!);
        var start = hero.Owner.Position;
        bo.Ask(() => InputQueue.Current).KeyDown(Key.D);
        bo.WaitFor(() => Vector3.Distance(start, shown.Owner.Position) > 3);
        bo.Ask(() => InputQueue.Current).KeyUp(Key.D);
        bo.WaitFor(() => Vector3.Distance(hero.Owner.Position, shown.Owner.Position) < 0.3f);
        bo.Press(Key.Space);
        bo.WaitFor(() => shown.GetCurrentAnimState() == KQ_AnimatableUnit.m_iAnimDodge);

        bo.Fight(
            () => shown.a_vActiveSkill?.GetSkillGROUP() is > KQ_SkillGroup.Basic and < KQ_SkillGroup.Active_Ancient,
            30
        );
        ada.Picture("two");
        ada.Fight(() => Monster(ada, 10201).Exists() && Monster(bo, 10201).Exists(), 60);
        AssertAgree(ada, bo);
        ada.WaitFor(() =>
            Monsters(ada)
                .TrueForAll(unit =>
                    Monster(bo, unit.a_iID) is { } twin
                    && Vector3.Distance(unit.Owner.Position, twin.Owner.Position) < 1.5f
                )
        );

        static string Describe(KQ_CharacterCtrl hero) =>
            $"{hero.m_strNickName} {hero.a_vUnitBaseDB!.a_iLevel} {hero.a_iMaxHP} "
            + $"{hero.a_vUnitBaseDB.GetSTAT(KQ_StatType.AP)} {hero.a_vUnitBaseDB.GetSTAT(KQ_StatType.DP)} "
            + string.Join(
                ',',
                Enum.GetValues<KQ_EquipPart>()
                    .Select(part => hero.a_vCharacterDB!.GetGearItem(part)?.a_vItemData!.a_iID)
            )
            + string.Join(',', hero.a_vCharacterDB!.GetActiveCharSLOTSKILLs()!.Select(skill => skill?.a_iID));
    }

    [Fact]
    public void Auto_play_returns_to_its_marked_position_until_that_is_changed()
    {
        var ada = Hero("Ada");
        Enter(ada).WaitFor(() => Monsters(ada).Count == 5);
        Monsters(ada).ForEach(unit => unit.Owner.Destroy());
        var hero = ada.Stage.a_vMainChar!;
        ada.Tap("free");
        ada.Wait(0.5f);
        Assert.False(ada.CanTap("pick"));
        ada.Press(Key.T);

        var held = hero.Owner.Position;
        WalkAway();
        ada.WaitFor(() => Vector3.Distance(held, hero.Owner.Position) < 1.2f);

        WalkAway();
        held = hero.Owner.Position;
        ada.Tap("pick");
        ada.Picture("holding");
        ada.Wait(3);
        Assert.InRange(Vector3.Distance(held, hero.Owner.Position), 0, 1.2f);

        void WalkAway()
        {
            ada.Ask(() => InputQueue.Current).KeyDown(Key.D);
            ada.WaitFor(() => Vector3.Distance(held, hero.Owner.Position) > 4);
            ada.Ask(() => InputQueue.Current).KeyUp(Key.D);
            ada.Step();
        }
    }

    [Fact]
    public void A_latecomer_finds_the_boss_already_damaged_and_can_kill_it_alone_for_its_drop()
    {
        var (ada, cy) = (Hero("Ada"), Hero("Cy", slot: 1));
        long adaId = IdOf(ada);
        SkipToBoss(Enter(ada));
        var boss = Monster(ada, Boss)!;
        ada.Strike(ada.Stage.a_vMainChar!, 1234);
        ada.Strike(boss, boss.a_iMaxHP / 2);
        ada.WaitFor(() => boss.a_iHP < boss.a_iMaxHP);

        Enter(cy).WaitFor(() => Monster(cy, Boss)?.a_dicMonSpawnDamage?.ContainsKey(adaId) == true);
        AssertAgree(ada, cy);
        boss = Monster(cy, Boss)!;
        Assert.Equal([boss], Monsters(cy));
        Assert.Equal(boss.a_iMaxHP / 2, boss.a_dicMonSpawnDamage![adaId]);

        ada.Stage.a_dicUNIT[Boss].SendCC_UNIT(false, false);
        cy.WaitFor(() => boss.a_lHostID == adaId);
        Scenario.Quit(ada);
        cy.WaitFor(() => !Sees(cy, adaId).Exists());
        cy.Wait(KQ_UnitBase.m_fHostDELAY + 0.1f);
        Assert.False(boss.CanREV());

        cy.Fight(() => cy.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0, 120);
        Assert.Equal(30, cy.Stage.a_vReinforceMaterialData!.a_DicLog[KQ_ResourceType.ancient_token]);
    }

    [Theory]
    [InlineData(0.0)]
    [InlineData(0.1)]
    [InlineData(0.25)]
    [InlineData(0.45)]
    public void A_connection_loss_at_any_point_between_two_waves_leaves_the_stage_playable(double seconds)
    {
        var ada = Enter(Hero("Ada"));
        ada.WaitFor(() => Monsters(ada).Count == 5);
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        Monsters(ada).ForEach(unit => ada.Strike(unit, unit.a_iHP));
        ada.Wait((float)seconds + 0.05f);
        Scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.Picture("lost");
        Assert.True(ada.Shows("Connection lost. Reconnecting"));

        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM) && ada.Stage.a_bOBJReady && ada.Stage.CanPlay());
        SkipToBoss(ada);
    }

    [Fact]
    public void The_next_wave_comes_even_if_the_dead_monsters_are_gone_before_the_service_replies()
    {
        var ada = Enter(Hero("Ada"));
        ada.WaitFor(() => Monsters(ada).Count == 5);
        Monsters(ada).ForEach(unit => ada.Strike(unit, unit.a_iHP));
        ada.Step();
        Scenario.Faults.Delay = TimeSpan.FromSeconds(20);
        ada.WaitFor(() => ada.Stage.a_dicUNIT.Values.All(unit => unit.a_vSpawnData == null));

        Scenario.Faults.Delay = TimeSpan.Zero;
        ada.WaitFor(() => Monsters(ada).Count == 6, 1200, Player.FightFrame);
    }

    [Fact]
    public void A_reconnecting_player_does_not_bring_back_a_wave_that_was_already_beaten()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo"));
        Enter(ada);
        Enter(bo).WaitFor(() => Monsters(bo).Count == 5 && Sees(ada, bo).Exists());
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        Monsters(ada).ForEach(unit => ada.Strike(unit, unit.a_iHP));
        bo.WaitFor(() => Monsters(bo).Count == 0);
        bo.Step(3);
        Scenario.Service.RoomServer.Disconnect(IdOf(bo), GROUP_TYPE.GAME_ROOM);
        Scenario.Faults.Delay = TimeSpan.Zero;
        SkipToBoss(ada);
        Assert.False(bo.IsOnline(GROUP_TYPE.GAME_ROOM));

        ada.WaitFor(() => Sees(ada, bo).Exists());
        ada.Wait(3);

        Assert.Equal([Boss], Monsters(ada).Select(unit => unit.a_iID));
        AssertAgree(ada, bo);
    }

    [Fact]
    public void A_client_that_stalls_under_a_flood_of_records_reconnects()
    {
        Scenario.RealTime = true;
        var ada = Enter(Hero("Ada"));
        ada.WaitFor(() => Monsters(ada).Count == 5);
        var hero = ada.Stage.a_vMainChar!;
        for (int i = 0; i < 250; i++)
            hero.SendCC_UNIT(false, false);
        Assert.True(SpinWait.SpinUntil(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM), TimeSpan.FromSeconds(30)));

        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM) && ada.Stage.a_bOBJReady);
        SkipToBoss(ada);
    }

    [Fact]
    public void Earnings_are_paid_in_full_and_only_once_if_the_account_reloads_during_a_fight()
    {
        var ada = Enter(Hero("Ada"));
        var (hero, panel, gold) = (
            ada.Stage.a_vMainChar!.a_vCharacterDB!,
            ada.Stage.a_vGamePanel!,
            ada.Account.a_lGold
        );
        hero.AddGold(200);
        panel.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        ada.WaitFor(() => panel.GetSavedGold() == 200);
        hero.AddGold(30);
        hero.AddEXP(70, 0);

        // Simulate a lost reply to an earlier payment: the fight began with less experience than the service has
        // stored.
        hero.a_lEXP -= 40;

        ada.Run(ada.Account.Load(null));
        hero.AddGold(4);
        ada.Run(ada.Stage.SaveEarnings(null));

        Assert.Equal(gold + 234, ada.Account.a_lGold);
        ada.AssertInSync();
    }

    [Fact]
    public void Dropped_items_and_their_boost_copies_are_saved_once_despite_a_lost_connection()
    {
        var ada = Enter(Hero("Ada"));
        var (record, panel, id) = (ada.Account.GetCharacterDB()!, ada.Stage.a_vGamePanel!, IdOf(ada));
        var group = ada.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!;
        ada.Picture("entered");
        var before = Stored();
        ada.Stage.a_vMainChar!.AddDropITEM(group);
        ada.WaitFor(() => panel.a_dicSavePacket.Count == 0);

        // A boost adds a copy of a dropped item, which is only put into the list. Both the copy and the next drop
        // arrive while the room is disconnected.
        Scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        var drops = record.a_vStageITEMs[0];
        drops.Add(KQ_ItemBase.CreateItem<KQ_ItemBase>(drops[0].a_vItemData)!);
        ada.Stage.a_vMainChar!.AddDropITEM(group);
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM) && panel.a_dicSavePacket.Count == 0);
        panel.SendPacket_Item(KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!, drops[0]);
        ada.Step();

        var expected = drops.Select(Describe).Order().ToList();
        Scenario.Quit(ada);
        Scenario.Service.Restart();
        Assert.Equal(3, expected.Count);
        Assert.Equal(expected, Stored().Except(before).Order());

        List<string> Stored() =>
            Scenario.InService(service =>
                Service.Hero.FindCurrent(service, id)!.Record.a_vITEMs.Select(Describe).ToList()
            );

        static string Describe(KQ_ItemBase item) =>
            $"{item.a_lGUID} {item.a_vItemData!.a_iID} {item.a_eGrade} "
            + $"{string.Join(',', item.a_dicItemOptions.Keys.Order())}";
    }

    [Fact]
    public void A_reconnecting_player_sees_the_current_state_of_the_fight()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo"));
        Enter(ada);
        Enter(bo).WaitFor(() => Monsters(bo).Count == 5 && Sees(ada, bo).Exists());
        Scenario.Service.RoomServer.Disconnect(IdOf(bo), GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !Sees(ada, bo).Exists());
        ada.Strike(Monsters(ada)[0], 77);
        ada.Strike(Monsters(ada)[1], Monsters(ada)[1].a_iHP);

        ada.WaitFor(() => Sees(ada, bo).Exists());
        AssertAgree(ada, bo);
        Assert.Equal(4, Monsters(bo).Count);
    }

    [Fact]
    public void Four_players_with_network_delay_end_with_the_same_units_and_kill_counts()
    {
        Player[] players = [Hero("Ada", 0, 14), Hero("Bo", 1, 14), Hero("Cy", 2, 14), Hero("Di", 0, 14)];
        (Scenario.Faults.Delay, Scenario.Faults.Jitter) = (
            TimeSpan.FromMilliseconds(150),
            TimeSpan.FromMilliseconds(80)
        );
        Array.ForEach(players, player => Enter(player));
        Array.ForEach(players, player => player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active);

        players[0].Fight(() => Monster(players[0], Boss)?.a_fHPpercentage < 70, 200);
        players[0].Picture("four");
        AssertAgree(players);
        players[0]
            .Fight(
                () =>
                    players.All(player =>
                        player.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0 || Kills(player) == 12
                    ),
                200
            );
        players[0].Wait(3);

        AssertAgree(players);
        Assert.All(players, player =>
            Assert.Equal((12, 4, 0), (Kills(player), player.Stage.a_vDicCHARs.Count, Monsters(player).Count))
        );

        static int Kills(Player player) => player.Stage.a_vDicCHARs.Values.Sum(hero => hero.a_iMonsterKILL);
    }

    [Fact]
    public void Potions_death_revival_and_level_match_on_all_clients_and_the_earnings_are_saved()
    {
        var ada = Scenario.StartHero(level: 20, nickname: "Ada", prepare: (hero, ledger) =>
        {
            ledger.Pay(KQ_ResourceType.hp_potion, 500);
            ledger.AddExperience(hero, KQ_LevelData.ExpToLevelData(hero.Experience)!.a_lTotalEXP - hero.Experience - 1);
        });
        var bo = Hero("Bo");
        var (potions, gold) = (ada.Account.a_iHPPotion, ada.Account.a_lGold);
        Enter(ada);
        Enter(bo).WaitFor(() => Sees(bo, ada).Exists() && Monsters(bo).Count == 5);
        var (hero, shown) = (ada.Stage.a_vMainChar!, Sees(bo, ada)!);

        ada.Strike(hero, hero.a_iMaxHP / 2);
        ada.WaitFor(() => shown.a_fHPpercentage <= 50);
        Ears[] ears = [.. new[] { ada, bo }.Select(player => player.Ask(() => (Ears)(Sounds.Output = new Ears())))];
        ada.Press(Key.Q);
        ada.WaitFor(() => shown.a_fHPpercentage > 55 && ada.Account.a_iHPPotion < potions);
        Assert.All(ears, each => Assert.Single(each.Heard, clip => clip.Name == "potion"));
        long id = IdOf(ada);
        Assert.Equal(
            ada.Account.a_iHPPotion,
            Scenario.InService(service => new Ledger(service, id, "").AmountOf(KQ_ResourceType.hp_potion))
        );

        ada.Strike(hero, hero.a_iMaxHP);
        ada.WaitFor(() => shown.IsDead() && ada.Stage.a_vResultUI.Exists());
        ada.Picture("fallen", 1.5f);
        ada.Stage.a_vResultUI!.OnRevival();
        ada.WaitFor(() => !shown.IsDie() && !hero.IsDie() && !ada.Stage.a_vResultUI.Exists(), 1200);

        ada.Fight(
            () => shown.a_vUnitBaseDB!.a_iLevel == 21 && ada.Account.GetCharacterDB()!.GetTotalStageGold() > 0,
            60
        );
        AssertAgree(ada, bo);
        ada.Fight(() => Monster(ada, Boss).Exists(), 120);
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        long earned = ada.Account.GetCharacterDB()!.GetTotalStageGold();
        ada.WaitFor(() => ada.Stage.a_vGamePanel!.a_dicSavePacket.Count == 0);
        ada.Stage.a_vGamePanel!.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        ada.WaitFor(() => ada.Stage.a_vGamePanel!.a_dicSavePacket.Count == 0);

        Scenario.Quit(ada);
        Scenario.Service.Restart();
        var (heldGold, level) = Scenario.InService(service =>
            (new Ledger(service, id, "").AmountOf(KQ_ResourceType.gold), Service.Hero.FindCurrent(service, id)!.Level)
        );
        Assert.True(heldGold >= gold + earned && level >= 21, $"{heldGold - gold} of {earned} gold, level {level}");
    }

    [Fact]
    public void A_player_who_joins_later_sees_a_dead_hero_lying_on_the_ground()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo"));
        Enter(ada).Strike(ada.Stage.a_vMainChar!);
        ada.WaitFor(() => ada.Stage.a_vMainChar!.a_iActiveAnimState == KQ_AnimatableUnit.m_iAnimDead);

        Enter(bo).WaitFor(() => Sees(bo, ada)?.a_iActiveAnimState is >= KQ_AnimatableUnit.m_iAnimDie);
        Assert.Equal(KQ_AnimatableUnit.m_iAnimDead, Sees(bo, ada)!.a_iActiveAnimState);
    }

    [Fact]
    public void A_hero_who_dies_behind_the_pause_window_is_offered_a_revival()
    {
        var ada = Enter(Hero("Ada"));
        ada.WaitFor(() => Monsters(ada).Count == 5 && ada.CanTap("pause"));
        ada.Back();
        ada.WaitFor(() => ada.CanTap("resume"));

        ada.Strike(ada.Stage.a_vMainChar!);

        ada.WaitFor(() => ada.CanTap("revive"));
        ada.Picture("fallen_behind_a_pause", 1);
    }

    [Fact]
    public void A_hero_who_dies_while_leaving_is_not_held_back_by_the_revive_window()
    {
        Scenario.RealTime = true;
        var ada = Hero("Ada");
        Disguise(ada, KQ_StageType.realtimeraid);
        Enter(ada).WaitFor(() => ada.CanTap("pause") && ada.Account.IsSyncAPI());
        ada.Back();
        ada.WaitFor(() => ada.CanTap("exit"));
        var (stage, window, saved) = (ada.Stage, ada.Stage.a_vResultUI!, new TaskCompletionSource());
        var transport = Web.Transport;
        Web.Transport = async (request, abort) =>
        {
            await saved.Task;
            return await transport(request, abort);
        };
        ada.Tap("exit");
        ada.Strike(stage.a_vMainChar!);
        ada.WaitFor(() => stage.a_vMainChar!.IsDead());
        ada.Wait(0.5f);
        Assert.Same(window, stage.a_vResultUI);

        saved.SetResult();
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, Player.FramesToAScene);
    }

    [Fact]
    public void A_level_gained_at_death_counts_but_restores_no_health_before_the_revival()
    {
        var ada = StartBeforeLevel21();
        var bo = Hero("Bo");
        Enter(ada);
        Enter(bo).WaitFor(() => Sees(bo, ada).Exists());
        var (hero, shown) = (ada.Stage.a_vMainChar!, Sees(bo, ada)!);
        ada.Strike(hero);
        hero.AddEXP(40, 1, 1);

        ada.WaitFor(() => shown.IsDead() && shown.a_vUnitBaseDB!.a_iLevel == 21 && ada.Stage.a_vResultUI.Exists());
        ada.Wait(1);
        Assert.Equal((21, 0, 0), (hero.a_vUnitBaseDB!.a_iLevel, hero.a_iHP, shown.a_iHP));

        ada.Stage.a_vResultUI!.OnRevival();
        ada.WaitFor(() => !hero.IsDie() && !shown.IsDie(), 1200);
        Assert.Equal((hero.a_iMaxHP, hero.a_iMaxHP), (hero.a_iHP, shown.a_iHP));
    }

    [Fact]
    public void A_level_up_request_lost_with_the_connection_is_sent_again()
    {
        var ada = Enter(StartBeforeLevel21());
        var record = ada.Stage.a_vMainChar!.a_vCharacterDB!;
        long before = record.a_lEXP;
        Scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        ada.Stage.a_vMainChar.AddEXP(40, 1, 1);
        ada.Step(2);
        Scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        Assert.Equal(20, record.a_iLevel);

        Scenario.Faults.Delay = TimeSpan.Zero;
        ada.WaitFor(() => record.a_iLevel == 21);
        ada.Wait(1);
        Assert.InRange(record.a_lEXP - before, 20, 60);
    }

    [Theory]
    [InlineData(0.05f)]
    [InlineData(0.25f)]
    [InlineData(0.35f)]
    public void Potions_whose_reply_is_lost_with_the_connection_heal_and_are_charged_once(float lostAfter)
    {
        var ada = Scenario.StartHero(level: 20, nickname: "Ada", prepare: (_, ledger) =>
            ledger.Pay(KQ_ResourceType.hp_potion, 12)
        );
        Enter(ada).WaitFor(() => Monsters(ada).Count == 5 && ada.CanTap("pause"));
        var (hero, id) = (ada.Stage.a_vMainChar!, IdOf(ada));
        int had = ada.Account.a_iHPPotion;
        ada.Strike(hero, hero.a_iMaxHP / 2);
        ada.WaitFor(() => hero.a_fHPpercentage <= 50);
        int needed = (int)MathF.Ceiling((hero.a_iMaxHP - hero.a_iHP) / KQ_FormulaData.GetRecoveryAmountPerPotion());
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(400);
        ada.Press(Key.Q);
        ada.Wait(lostAfter);
        Scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        Scenario.Faults.Delay = TimeSpan.Zero;
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM) && ada.Stage.a_bOBJReady && hero.a_fHPpercentage > 55);
        ada.Wait(1);

        int left = had - Math.Min(had, needed);
        Assert.Equal(
            (left, left),
            (
                ada.Account.a_iHPPotion,
                Scenario.InService(service => (int)new Ledger(service, id, "").AmountOf(KQ_ResourceType.hp_potion))
            )
        );
    }

    [Fact]
    public void Corrupt_records_from_other_clients_neither_stop_the_game_nor_change_the_account()
    {
        var ada = Enter(Hero("Ada"));
        var (stage, record, random) = (ada.Stage, ada.Account.GetCharacterDB()!, new Random(5));
        string before = Own();
        for (int round = 0; round < 400; round++)
        {
            var bundle = new CC_ENTER(stage.a_vMainChar!.GetCC_UNIT_DATA()) { m_lUnitID = 5000 + round % 3 };
            record.WriteToRecord(bundle);
            (bundle.m_vCOSTUMEs, bundle.m_vANCIENTs, bundle.m_vTRIGGERs, bundle.m_vACTIONs) = (
                [new()],
                [new()],
                [new()],
                [new()]
            );
            bundle.m_vBuffChar = new CC_BUFF { m_vBuffIDs = [11, 12], m_iDurations = [5] };
            var state = new CC_CHAR_UNIT(stage.a_vMainChar.GetCC_UNIT_DATA(), bundle.m_lUnitID, true);
            var unit = new CC_UNIT(new CC_UNIT_DATA { m_iHP = 500, m_lHostID = 5000 }) { m_iSpawnID = 201 + round % 6 };
            var stick = new CC_JOYCMD { m_lUnitID = bundle.m_lUnitID, m_btUnitTYPE = (byte)KQ_UnitType.Char };
            Array.ForEach<object>([bundle, state, unit, stick], Spoil);

            stage.OnCC_ENTER(bundle);
            stage.OnCC_CHAR_UNIT(state);
            stage.OnCC_UNIT(unit, 10201 + round % 6);
            stage.OnCC_JOYCMD(stick);
            stage.OnCC_SUBJUGATE_INFO(new CC_SUBJUGATE_INFO { m_lstUserID = [1, 2, 3], m_iDamage = [int.MaxValue] });
            stage.a_vMainChar.EnableImmotal();
            ada.Step();
            Assert.All(stage.a_dicUNIT.Values, one => Assert.True(float.IsFinite(one.Owner.Position.Length())));
        }

        Assert.Equal(before, Own());

        string Own() =>
            $"{record.a_lEXP} {record.a_vITEMs.Count} {record.GetSTAT(KQ_StatType.AP)} {ada.Account.a_lGold}";

        void Spoil(object part)
        {
            foreach (var field in part.GetType().GetFields().Where(field => !field.Name.EndsWith("UnitID")))
            {
                object? value = field.GetValue(part);
                if (value is System.Collections.IList list)
                {
                    for (int i = 0; i < list.Count; i++)
                        list[i] = Wild(list[i]!);
                    if (list.Count > 0 && random.Next(8) == 0)
                        list.RemoveAt(0);
                }
                else if (value != null)
                {
                    field.SetValue(part, Wild(value));
                }
            }
        }

        object Wild(object value)
        {
            if (value is not (ValueType or string))
                Spoil(value);
            return random.Next(6) > 0
                ? value
                : value switch
                {
                    int => OneOf(-1, 0, 1, 7, 1001, int.MaxValue, int.MinValue),
                    long => OneOf(-1, 0, long.MaxValue, long.MinValue),
                    float => OneOf(float.NaN, float.PositiveInfinity, -1e30f, 1e12f, 0),
                    byte => (byte)random.Next(256),
                    bool => random.Next(2) == 0,
                    string => "[FF0000{0}{",
                    _ => value,
                };
        }

        T OneOf<T>(params T[] values) => values[random.Next(values.Length)];
    }

    private Player StartBeforeLevel21() =>
        Scenario.StartHero(level: 20, nickname: "Ada", prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.ExpToLevelData(hero.Experience)!.a_lTotalEXP - hero.Experience - 1)
        );
}
