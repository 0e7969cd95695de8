using Orvane.Service;
using static Orvane.Game.KQ_SquareUI;

namespace Orvane.Scenarios;

public sealed class TownScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_hero_walks_by_keys_and_by_dragging_unless_a_menu_is_open()
    {
        var player = scenario.StartInTown();
        player.Picture("town");
        float Walked(Action walk)
        {
            float before = player.Town.a_vMainChar!.Owner.Position.X;
            walk();
            player.Wait(0.3f);
            return player.Town.a_vMainChar!.Owner.Position.X - before;
        }

        Assert.InRange(Walked(() => Hold(player, Key.D)), 1, 4);
        Assert.InRange(
            Walked(() =>
            {
                player.Feed.TouchDown(new(60, -160));
                player.Step();
                player.Feed.Move(new(-40, -160));
                player.Wait(0.5f);
                player.Picture("dragging", 0);
                player.Feed.TouchUp(new(-40, -160));
            }),
            -4,
            -1
        );

        player.Tap("options");
        Assert.Equal(0, Walked(() => Hold(player, Key.D)), 0.01f);
        player.Back();
        player.Wait(0.3f);
        player.Town.SimpleMessageBox("A toast");
        Assert.InRange(Walked(() => Hold(player, Key.D)), 1, 4);
    }

    [Theory]
    [InlineData(Key.Tab)]
    [InlineData(Key.PadUp)]
    public void Side_buttons_stay_open_while_the_focus_is_visible_and_fold_when_the_hero_walks(Key key)
    {
        var player = scenario.StartInTown(level: 60).SettleInTown();
        if (!player.CanTap("side/friends"))
            player.Tap("more");
        player.Wait(0.5f);
        player.Press(key);
        Assert.False(player.FocusedControl!.IsInside(player.Widget("side")));
        player.Wait(8);
        Assert.True(player.CanTap("side/friends"));

        Hold(player, Key.D);
        player.Wait(6);
        Assert.False(player.CanTap("side/friends"));
    }

    [Fact]
    public void The_hero_walks_to_an_NPC_after_a_click_or_a_request_from_another_screen()
    {
        var player = scenario.StartInTown();
        var figure = player.PointAt(player.Town.m_vSceneUNITs![(int)KQ_ContentsMoveNPCType.adventure]!);
        player.Feed.Move(figure);
        player.Picture("hover");
        player.TapAt(figure);
        player.RunTo(Map);

        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_ContentsMoveNPCType.adventure;
        player.GoTo(KQ_Constant.m_strSceneTown).RunTo(Map);
        Assert.Equal(KQ_ContentsMoveNPCType.count, KQ_ResMGR.a_inst.a_eMoveToNPC);
    }

    [Theory]
    [InlineData(KQ_ContentsMoveNPCType.adventure)]
    [InlineData(KQ_ContentsMoveNPCType.dayli)]
    public void Opening_a_window_on_the_way_to_an_NPC_stops_the_hero(KQ_ContentsMoveNPCType keeper)
    {
        var player = scenario.StartInTown();
        var town = player.Town;
        town.MoveToNPC(keeper);
        player.Wait(0.3f);
        player.Tap("options");

        player.Wait(6);

        Assert.True(town.Exists() && player.CanTap("close"));
        player.Back();
        player.Wait(2);
        Assert.True(town.Exists() && town.EnableKeyINPUT());
    }

    [Fact]
    public void Every_NPC_can_be_reached_and_opens_the_menu_again_for_a_hero_who_is_still_there()
    {
        var player = scenario.StartInTown(level: 60);
        var town = player.Town;
        foreach (string name in (string[])["valor", "battlefield", "arena", "kaya", "raid", "dayli"])
        {
            var keeper = Enum.Parse<KQ_ContentsMoveNPCType>(name);
            town.MoveToNPC(keeper);
            player.WaitFor(() => !town.EnableKeyINPUT());
            Assert.True(town.m_vPosts![(int)keeper]!.HasVisitor, name);
            player.SettleInTown().Picture(name);
            var own = SignOf(town.m_vPosts![(int)keeper]!).ScreenBounds;
            Assert.All(town.m_vPosts!.Where(npc => !npc!.HasVisitor), npc =>
            {
                Assert.True(
                    SignOf(npc!).Alpha == 0 || SignOf(npc!).ScreenBounds.Intersect(own).IsEmpty,
                    $"{npc} covers {name}"
                );
                Assert.NotEqual(true, npc!.m_vKeeper!.a_vSpeechBubbleCtrl?.m_vChatOBJ?.Active);
            });

            town.MoveToNPC(keeper);
            Assert.False(town.EnableKeyINPUT());
            player.SettleInTown();
        }

        static Widget SignOf(TownNpc npc) => npc.m_vPlateTween!.Owner.Get<Widget>()!;
    }

    [Fact]
    public void An_NPC_opens_the_menu_only_if_the_hero_stops_there()
    {
        var player = scenario.StartInTown();
        var (town, npc) = (player.Town, player.Town.m_vPosts![(int)KQ_ContentsMoveNPCType.dayli]!);
        town.a_vMainChar!.ResetPOS(npc.Owner.Position + new Vector3(4, 0, -1.7f));
        player.Feed.KeyDown(Key.A);
        player.WaitFor(() => npc.HasVisitor, 60);
        player.WaitFor(() => !npc.HasVisitor, 120);
        Assert.True(town.EnableKeyINPUT());
        player.Feed.KeyUp(Key.A);

        player.Feed.KeyDown(Key.D);
        player.WaitFor(() => npc.HasVisitor, 60);
        player.Feed.KeyUp(Key.D);
        player.WaitFor(() => !town.EnableKeyINPUT(), 60);

        player.SettleInTown().Press(Key.PadSouth);
        Assert.False(town.EnableKeyINPUT());
    }

    [Fact]
    public void Every_town_button_opens_something_and_Escape_leads_back_and_finally_asks_to_quit()
    {
        var player = scenario.StartInTown(level: 60);
        string[] side =
        [
            "friends",
            "guild",
            "territory",
            "rankings",
            "costumes",
            "ancients",
            "materials",
            "mercenaryOff",
        ];
        string[] others =
        [
            "arena",
            "battlefield",
            "valor",
            "kaya",
            "daily",
            "raid",
            "adventure",
            "chest",
            "chat",
            "mail",
            "items",
        ];
        foreach (string button in side.Concat(others).Concat(["skills", "missions", "shop", "channel", "options"]))
        {
            var town = player.Town;
            if (side.Contains(button))
                player.TapSideButton(button);
            else
                player.WaitAndTap(button);
            player.WaitFor(() => !town.Exists() || !town.EnableKeyINPUT(), what: $"what lies behind \"{button}\"");
            player.WaitFor(
                () => !KQ_ResMGR.a_inst.a_bIsSwitching && !player.Account.m_bAPIProcess,
                Player.FramesToAScene
            );
            if (!town.Exists())
                player.GoTo(KQ_Constant.m_strSceneTown);
            player.SettleInTown();
        }

        player.Back();
        player.WaitForBox("text_key_ui_quit_game");
        player.Back();
        player.WaitAndTap("portrait");
        player.RunTo(KQ_ResMGR.CharacterScene);
    }

    [Fact]
    public void The_town_shows_a_newcomer_only_the_buttons_of_unlocked_features()
    {
        string[] buttons =
        [
            "adventure",
            "kaya",
            "more",
            "friends",
            "arena",
            "daily",
            "raid",
            "valor",
            "battlefield",
            "fold",
        ];
        string[] side =
        [
            "friends",
            "rankings",
            "costumes",
            "materials",
            "mercenaryOff",
            "ancients",
            "guild",
            "territory",
            "warResults",
        ];
        foreach (
            var (level, open, aside) in new[]
            {
                (2, 3, 3),
                (5, 5, 3),
                (7, 6, 5),
                (13, 7, 6),
                (17, 10, 6),
                (20, 10, 7),
                (30, 10, 9),
            }
        )
        {
            var player = scenario.StartInTown($"Hero{level}", level);
            player.Wait(0.5f);
            player.Picture($"level {level}");
            Assert.Equal(buttons[..open], buttons.Where(button => player.CanTap(button)));
            Assert.Equal(side[..aside], side.Where(button => player.Find($"side/{button}") != null));
        }
    }

    [Fact]
    public void Town_buttons_appear_as_soon_as_their_feature_is_unlocked()
    {
        var player = scenario.StartInTown(level: 2);
        player.TapSideButton("friends");
        player.WaitFor(() => player.Town.a_vFriendScreen != null);
        player.SettleInTown();
        Assert.False(player.CanTap("arena"));

        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Veterans.RaiseToLevel(Hero.FindCurrent(service, account)!, 17));
        player.Run(player.Account.Load(null));

        player.WaitFor(() => player.CanTap("arena") && player.CanTap("battlefield") && player.CanTap("fold"), 60);
        player.Picture("opened");
    }

    [Fact]
    public void Two_players_see_each_other_walk_until_one_changes_the_channel()
    {
        var aldric = scenario.StartInTown();
        var brenna = scenario.StartInTown("Brenna", 30, slot: 1, (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch")
        );
        long id = brenna.Account.a_lSerialNO;
        aldric.WaitForText("<Dawnwatch>");
        Hold(brenna, Key.A);
        var there = brenna.Town.a_vMainChar!.Owner;
        aldric.WaitFor(() => Vector3.Distance(aldric.Town.FindCHAR(id)!.Owner.Position, there.Position) < 0.3f);

        const string title = "text_key_mercenary_command_2";
        scenario.InService(service =>
            MercenaryPoints.Add(Hero.FindCurrent(service, id)!, KQ_MercenaryKindType.Command, 300)
        );
        brenna.Town.SendCC_MERCENARY_TITLE(title);
        aldric.WaitForText(Localization.Get(title));
        aldric.Picture("two");

        var left = brenna.Town;
        brenna.Tap("channel");
        brenna.WaitAndTap("Channel 2 (0)");
        brenna.Picture("channels");
        brenna.Press(Key.Enter);
        brenna.WaitFor(() => !left.Exists(), Player.FramesToAScene);
        Assert.Equal("Channel 2", brenna.SettleInTown().TextOf("channel"));
        aldric.WaitFor(() => !aldric.Shows("Brenna") && aldric.Town.FindCHAR(id) == null);
    }

    [Fact]
    public void Players_return_to_the_same_town_channel_after_a_raid_menu_or_a_stage()
    {
        var player = scenario.StartInTown("Ada", 45);
        var left = player.Town;
        player.Room.SendCS_CHANGEGROUP_REQ(2, 0, 0);
        player.WaitFor(() => !left.Exists(), Player.FramesToAScene);
        player.SettleInTown().GatherForRaid().Back();
        Assert.Equal("Channel 2", player.SettleInTown().TextOf("channel"));
        player.EnterStage(StageIds.Trial).Back();
        player.WaitAndTap("exit");
        Assert.Equal("Channel 2", player.SettleInTown().TextOf("channel"));
    }

    [Fact]
    public void Heroes_arriving_at_the_same_place_move_apart_on_every_client()
    {
        var players = Enumerable
            .Range(0, 5)
            .Select(i => scenario.StartInTown($"Hero{i}", slot: (byte)(i % 3)))
            .ToList();
        AssertStandApart("arrived");

        players.ForEach(player => player.GoTo("ui_scene_character"));
        players.ForEach(player => player.Ask(() => KQ_ResMGR.a_inst).LoadScene(KQ_Constant.m_strSceneTown));
        players.ForEach(player => player.RunTo(KQ_Constant.m_strSceneTown));
        AssertStandApart("arrived_at_once");

        void AssertStandApart(string picture)
        {
            players[0].WaitFor(() => players.TrueForAll(player => player.Town.a_vDicCHARs.Count == players.Count));
            players[0].Picture(picture, 1.5f);
            foreach (var player in players)
            {
                var places = player.Town.a_vDicCHARs.Values.Select(hero => hero.Owner.Position).ToList();
                Assert.All(places, place =>
                    Assert.InRange(places.Count(other => Vector3.Distance(other, place) < 1.2f), 1, 2)
                );
            }
        }
    }

    [Fact]
    public void Names_of_other_players_are_never_covered_by_the_panels_of_the_town()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Brenna of Dawn", slot: 1));
        ada.WaitFor(() => ada.Town.a_vDicCHARs.Count == 2);
        var other = ada.Town.FindCHAR(bo.Account.a_lSerialNO)!;
        var plate = other.a_vDynamicGaugeCtrl!;
        var panels = ((string[])["challenge", "items", "shop", "more"])
            .Select(name => ada.Widget(name).Get<Widget>()!)
            .ToList();
        int seen = 0;
        foreach (int place in Enumerable.Range(0, 26))
        {
            other.ResetPOS(ada.Town.a_vMainChar!.Owner.Position + new Vector3(place / 2 - 6, 0, place % 2 * 6 - 2));
            ada.Wait(0.6f);
            var name = plate.m_vNameLabel!.ScreenBounds;
            if (plate.m_vDisplay!.Get<Widget>()!.Alpha > 0 && !name.Intersect(Screen.Bounds).IsEmpty)
            {
                seen++;
                Assert.All(panels, panel =>
                    Assert.True(panel.ScreenBounds.Intersect(name).IsEmpty, $"{name} is under {panel.Owner.Name}")
                );
            }
        }

        Assert.InRange(seen, 15, 24);
    }

    [Fact]
    public void Popups_on_arrival_in_town_appear_one_by_one_and_not_again_after_a_reconnect()
    {
        var player = scenario.StartInTown().GoTo(Map);
        (KQ_ResMGR.a_inst.a_bKickState, KQ_ResMGR.a_inst.a_eMoveToNPC) = (true, KQ_ContentsMoveNPCType.kaya);
        scenario.Faults.Fail(KQ_API.kq_load_button_img, Fault.Refused, times: 2);
        player.GoTo(KQ_Constant.m_strSceneTown).TapButton("text_key_ui_ignore");
        player.WaitForBox("text_key_ui_success_kick_msg");
        player.Wait(2);
        Assert.InRange(player.Town.a_vMainChar!.Owner.Position.Length(), 0, 1.5f);
        player.Back();
        player.WaitFor(() =>
            player.Town.m_vPosts![(int)KQ_ContentsMoveNPCType.kaya]!.HasVisitor && !player.Town.EnableKeyINPUT()
        );
        player.SettleInTown();

        int loads = scenario.Faults.CountOf(KQ_API.kq_load_buffs);
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        player.WaitFor(() => !player.Room.a_bReady);
        player.WaitFor(() => player.Room.a_bReady && player.Town.EnableKeyINPUT());
        Assert.Equal(loads, scenario.Faults.CountOf(KQ_API.kq_load_buffs));
    }

    [Fact]
    public void Advertisements_wait_until_the_daily_check_in_is_closed()
    {
        scenario.Meets = Meets.Attendance;
        var player = scenario.StartHero(level: 10).RunTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => player.CanTap("stampDay") && player.Find("popup_wait") == null, Player.FramesToAScene);
        player.Wait(1);
        Assert.Null(player.Town.a_vADScreenCTRL);
        player.Tap("stampDay");
        player.WaitForText("You received");
        player.WaitFor(() => !player.Shows("You received"));
        player.Wait(0.5f);
        player.Back();
        player.WaitFor(() => player.Town.a_vADScreenCTRL != null);
        player.SettleInTown();
    }

    [Fact]
    public void The_next_stage_is_suggested_once_and_accepting_it_opens_the_map()
    {
        var player = scenario.StartInTown(level: 5);
        m_vPrevMyLastStage = null;
        player.Town.CheckSTAGE();
        player.Picture("next stage");
        player.TapButton("text_key_ui_ok");
        player.RunTo(Map).GoTo(KQ_Constant.m_strSceneTown).SettleInTown().Town.CheckSTAGE();
        Assert.False(player.Town.a_bShowsPopup);
    }

    [Fact]
    public void Winning_stage_7_of_chapter_3_leads_to_a_request_for_a_review_in_town()
    {
        int level = scenario.InService(_ => Veterans.LevelAt(StageRun.FindStageData(30700)!));
        var player = scenario.StartInTown(level: level).EnterStage(30700);
        player.Stage.Start(player.Stage.ExitMission(null, null));
        player.WaitFor(() => player.CanTap("result_window/lobby"));
        player.LeaveStage().GoTo(KQ_Constant.m_strSceneTown).WaitForBox("text_key_ui_feedback_msg");
    }

    [Fact]
    public void Night_in_town_lasts_from_7_pm_to_7_am()
    {
        var player = scenario.StartInTown();
        foreach (
            var (hour, minute, night) in new[]
            {
                (18, 59, false),
                (19, 0, true),
                (6, 59, true),
                (7, 0, false),
                (23, 0, true),
            }
        )
        {
            Time.DeviceNow = new DateTime(2030, 1, 9, hour, minute, 0);
            player.Step();
            Assert.Equal(
                (night, !night),
                (Shows(player, KQ_SquareUIGroupType.night), Shows(player, KQ_SquareUIGroupType.morning))
            );
        }

        player.Picture("night");
    }

    [Fact]
    public void The_statue_shows_the_champion_in_full_gear_and_can_change_every_hour()
    {
        using var world = new Scenario(setup: new() { Residents = true });
        var player = world.StartInTown();
        var statue = player.Town.a_vChampionCTRL!;
        string first = player.TextOf("champion");
        player.Picture("statue");
        Assert.Equal(10, statue.a_vGEARs.Count(item => item != null));
        player.TapAt(player.PointAt(statue.Owner.Find<KQ_CharacterCtrl>()!));
        player.WaitFor(() => player.Town.a_bShowsPopup);
        player.SettleInTown();

        Assert.InRange(statue.a_fRefreshTime, 45 * 60, 50 * 60);

        // If the champion is still the same after an hour, the statue must check again an hour later.
        var header = new ReplyRow
        {
            ["Char No"] = statue.a_lCharNo,
            ["NickName"] = first,
            ["GameDB"] = 1,
            ["Rank Second"] = 0,
        };
        statue.ParseHeader(JsonNode.Parse(new Reply(header).ToString())!["table0"]![0]!);
        Assert.False(statue.canParseRemain);
        long own = player.Account.a_lSerialNO;
        world.InService(service => ArenaStandings.AddPoints(Hero.FindCurrent(service, own)!, 4000));
        world.Advance(TimeSpan.FromHours(1));
        player.WaitFor(() => player.TextOf("champion") != first, 1500);
        Assert.Equal(player.Account.a_strNickName, player.TextOf("champion"));
        player.Picture("next statue");
        Assert.Single(statue.Owner.FindAll<KQ_CharacterCtrl>());
        Assert.Equal(2, world.Faults.CountOf(KQ_API.kq_load_arena_champion_info));

        // The champion may have changed their gear in the meantime, so the town loads it again.
        player.GoTo(KQ_Constant.m_strSceneShop).GoTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => world.Faults.CountOf(KQ_API.kq_load_arena_champion_info) == 3);
    }

    [Fact]
    public void Open_daily_missions_are_marked_in_town_and_a_used_free_draw_shows_its_countdown()
    {
        var player = scenario.StartInTown(level: 60);
        player.Picture("missions");
        var open = KQ_MissionMGR
            .a_inst.GetMissionBase(KQ_MissionType.daily)!
            .Where(mission => !mission.a_bComplete)
            .ToList();
        var marked = open.Select(mission => player.Town.m_vOutlineIconCount.At(mission.a_vMissionData.a_btStageType))
            .OfType<SceneObject>();
        Assert.NotEmpty(marked);
        Assert.Equal(
            marked.ToHashSet(),
            player.Town.m_vOutlineIconCount!.OfType<SceneObject>().Where(mark => mark.Active).ToHashSet()
        );
        Assert.False(player.CanTap("compass"));

        string free = Localization.Get("text_key_ui_free_item_ticket");
        Assert.Equal(free, player.TextOf("freeItem"));
        var entries = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.gear];
        entries.ForEach(entry => entry.a_dtEnableBuyTime = player.Account.GetServerDateNow().AddMinutes(62));
        open.ForEach(mission => mission.a_bComplete = true);
        player.GoTo(Map).GoTo(KQ_Constant.m_strSceneTown).SettleInTown().Picture("compass");
        Assert.Matches(@"1\D+[12]\D+$", player.TextOf("freeItem"));
        player.Tap("compass");
        player.Picture("contents");
        player.SettleInTown();

        scenario.Advance(TimeSpan.FromMinutes(63));
        player.WaitForText(free);
    }

    [Fact]
    public void A_crowded_town_allocates_nothing()
    {
        var player = scenario.StartInTown();
        var town = player.Town;
        player.Feed.Move(new(0, -60));
        player.Wait(6);
        Assert.False(player.CanTap("friends"));
        for (int i = 0; i < 29; i++)
        {
            var record = KQ_CharacterDB.CreateDB(null, null, null, null, 0, (byte)(1 + i % 3), KQ_GearSetType.set_0);
            var spot = new Vector3(i % 10 - 5, 0, i / 10 - 4);
            var walker = (KQ_CharacterCtrl)
                town.CreateUnit(record, null, KQ_UnitType.Char, spot, spot, default, false, 0)!;
            walker.m_lUnitID = 9000 + i;
            town.RegCHAR(walker, 0, false);
            walker.RunTO((KQ_AnimatableUnit)town.m_vSceneUNITs![1 + i % 2]!);
        }

        Assert.Equal(0, player.BytesOfFrames(40));
        Assert.Equal(
            29,
            town.a_vDicCHARs.Values.Count(walker =>
                walker.a_vAISkill?.IsMoveSKILL() == true && walker.Owner.Position.Z > -1
            )
        );
    }

    [Fact]
    public void The_side_buttons_fold_automatically_unless_the_mouse_is_over_them()
    {
        var player = scenario.StartInTown();
        player.Town.FoldRightGroup(false);
        player.Wait(0.5f);
        player.Hover("rankings");
        player.Wait(7);
        Assert.True(player.CanTap("rankings"));

        player.Hover("adventure");
        player.Wait(7);
        Assert.False(player.CanTap("rankings"));
    }

    [Fact]
    public void Bonus_events_and_open_modes_are_marked_even_while_the_button_row_is_folded()
    {
        using var timed = new Scenario(setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 11, 30, 0) });
        Player[] players = [timed.StartInTown(level: 20), timed.StartInTown("Brenna", 20)];
        var (aldric, brenna) = (players[0], players[1]);
        Assert.Null(aldric.Find("adventure/hot"));

        timed.AdvanceTo(12, 30);
        Assert.All(players, player => player.WaitFor(() => player.Find("adventure/hot") != null));
        Assert.Null(brenna.Find("arena/hot"));
        brenna.GoTo(Map).WaitForText("Gold X1.5");

        aldric.Ask(() => KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start);
        aldric.Tap("fold");
        aldric.Picture("folded");
        Assert.True(
            Shows(aldric, KQ_SquareUIGroupType.battle_hottime_icon)
                && aldric.CanTap("battlefieldOpen")
                && !aldric.CanTap("arena")
        );
        aldric.Tap("fold");
        aldric.Picture("marks");
        Assert.False(Shows(aldric, KQ_SquareUIGroupType.battle_hottime_icon) || aldric.CanTap("battlefieldOpen"));

        timed.AdvanceTo(14, 1);
        aldric.WaitFor(() => aldric.Find("adventure/hot") == null);
        brenna.WaitFor(() => !brenna.Shows("Gold X1.5"));
    }

    [Fact]
    public void A_run_during_a_bonus_event_earns_extra_gold()
    {
        using var timed = new Scenario(setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 12, 30, 0) });
        var player = timed.StartInTown(level: 30).EnterStage(StageIds.Adventure);
        var (hero, before) = (player.Account.GetCharacterDB()!, player.Account.a_lGold);
        player.Fight();
        var (usual, extra) = (hero.a_lStageGold, hero.a_lEventGold);
        Assert.InRange(extra, usual / 4 + 1, usual / 2);
        player.LeaveStage().AssertInSync();
        Assert.True(player.Account.a_lGold >= before + usual + extra);
    }

    private static bool Shows(Player player, KQ_SquareUIGroupType part) => player.Town.GetSquareUIObject(part)!.Active;

    private static void Hold(Player player, Key key)
    {
        player.Feed.KeyDown(key);
        player.Wait(0.5f);
        player.Feed.KeyUp(key);
    }
}
