using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the town: how heroes walk, meet each other and visit the NPCs, who open the menus of the modes.
/// <see cref="TownButtonScenarios"/> tests the buttons, and <see cref="TownArrivalScenarios"/> what opens by itself.
/// </summary>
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

        // The key D leads to the right, and then dragging leads to the left.
        Assert.InRange(MeasureWalk(() => Hold(player, Key.D)), 1, 4);
        Assert.InRange(MeasureWalk(DragToTheLeft), -4, -1);

        // While the options are open, the hero stays where they are.
        player.Tap("options");
        Assert.Equal(0, MeasureWalk(() => Hold(player, Key.D)), 0.01f);
        player.Back();
        player.Wait(0.3f);

        // A toast, which closes by itself, doesn't stop the hero.
        player.Town.SimpleMessageBox("A toast");
        Assert.InRange(MeasureWalk(() => Hold(player, Key.D)), 1, 4);

        // Returns how far the hero has walked to the right.
        float MeasureWalk(Action walk)
        {
            float oldPosition = player.Town.a_vMainChar!.Owner.Position.X;
            walk();
            player.Wait(0.3f);
            return player.Town.a_vMainChar!.Owner.Position.X - oldPosition;
        }

        void DragToTheLeft()
        {
            player.Feed.TouchDown(new(60, -160));
            player.Step();
            player.Feed.Move(new(-40, -160));
            player.Wait(0.5f);
            player.Picture("dragging", afterSeconds: 0);
            player.Feed.TouchUp(new(-40, -160));
        }
    }

    [Fact]
    public void The_hero_walks_to_an_NPC_after_a_click_or_a_request_from_another_screen()
    {
        var player = scenario.StartInTown();

        // Click the NPC of the adventures, who opens the map.
        var npc = player.PointAt(player.Town.m_vSceneUNITs![(int)KQ_ContentsMoveNPCType.adventure]!);
        player.Feed.Move(npc);
        player.Picture("hover");
        player.TapAt(npc);
        player.RunTo(Map);

        // Another screen asks the town for the same, so the hero walks there on arrival. The request counts once.
        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_ContentsMoveNPCType.adventure;
        player.GoTo(KQ_Constant.m_strSceneTown).RunTo(Map);
        const KQ_ContentsMoveNPCType NoRequest = KQ_ContentsMoveNPCType.count;
        Assert.Equal(NoRequest, KQ_ResMGR.a_inst.a_eMoveToNPC);
    }

    [Theory]
    [InlineData(KQ_ContentsMoveNPCType.adventure)]
    [InlineData(KQ_ContentsMoveNPCType.dayli)]
    public void Opening_a_window_on_the_way_to_an_NPC_stops_the_hero(KQ_ContentsMoveNPCType npc)
    {
        var player = scenario.StartInTown();
        var town = player.Town;
        town.MoveToNPC(npc);
        player.Wait(0.3f);

        player.Tap("options");

        // The NPC's menu doesn't open, neither now nor after the window has closed.
        player.WaitLong(6);
        Assert.True(town.Exists());
        Assert.True(player.CanTap("close"));
        player.Back();
        player.Wait(2);
        Assert.True(town.Exists());

        // The keys move the hero again, which they don't do while a menu is open.
        Assert.True(town.EnableKeyINPUT());
    }

    [Fact]
    public void Every_NPC_can_be_reached_and_opens_the_menu_again_for_a_hero_who_is_still_there()
    {
        var player = scenario.StartInTown(level: 60);
        var town = player.Town;
        VisitTwice(KQ_ContentsMoveNPCType.valor);
        VisitTwice(KQ_ContentsMoveNPCType.battlefield);
        VisitTwice(KQ_ContentsMoveNPCType.arena);
        VisitTwice(KQ_ContentsMoveNPCType.kaya);
        VisitTwice(KQ_ContentsMoveNPCType.raid);
        VisitTwice(KQ_ContentsMoveNPCType.dayli);

        void VisitTwice(KQ_ContentsMoveNPCType type)
        {
            var npc = town.m_vPosts![(int)type]!;
            town.MoveToNPC(type);
            player.WaitFor(IsMenuOpen);
            Assert.True(npc.HasVisitor, $"The menu of {type} opened too early.");
            player.SettleInTown().Picture($"{type}");
            AssertOthersDontDisturb(npc);

            // The hero is still beside the NPC, so this time the menu opens at once.
            town.MoveToNPC(type);
            Assert.True(IsMenuOpen());
            player.SettleInTown();
        }

        bool IsMenuOpen() => !town.EnableKeyINPUT();

        // The signs of other NPCs must not cover the sign of this one, and the others must not talk.
        void AssertOthersDontDisturb(TownNpc visited)
        {
            var sign = GetSign(visited).ScreenBounds;
            foreach (var other in town.m_vPosts!.Where(npc => !npc!.HasVisitor))
            {
                bool isSignVisible = GetSign(other!).Alpha > 0;
                bool coversSign = !GetSign(other!).ScreenBounds.Intersect(sign).IsEmpty;
                Assert.False(isSignVisible && coversSign, $"{other} covers {visited}");
                Assert.NotEqual(true, other!.m_vKeeper!.a_vSpeechBubbleCtrl?.m_vChatOBJ?.Active);
            }
        }

        static Widget GetSign(TownNpc npc) => npc.m_vPlateTween!.Owner.Get<Widget>()!;
    }

    [Fact]
    public void An_NPC_opens_the_menu_only_if_the_hero_stops_there()
    {
        var player = scenario.StartInTown();
        var town = player.Town;
        var npc = town.m_vPosts![(int)KQ_ContentsMoveNPCType.dayli]!;
        town.a_vMainChar!.ResetPOS(npc.Owner.Position + new Vector3(4, 0, -1.7f));

        // Walk past the NPC. The keys still move the hero, so no menu has opened.
        player.Feed.KeyDown(Key.A);
        player.WaitFor(() => npc.HasVisitor, frames: 60);
        player.WaitFor(() => !npc.HasVisitor, frames: 120);
        Assert.True(town.EnableKeyINPUT());
        player.Feed.KeyUp(Key.A);

        // Walk back, and stop beside the NPC.
        player.Feed.KeyDown(Key.D);
        player.WaitFor(() => npc.HasVisitor, frames: 60);
        player.Feed.KeyUp(Key.D);
        player.WaitFor(() => !town.EnableKeyINPUT(), frames: 60);

        // Close the menu. A button of the gamepad opens it again.
        player.SettleInTown().Press(Key.PadSouth);
        Assert.False(town.EnableKeyINPUT());
    }

    [Fact]
    public void Two_players_see_each_other_walk_until_one_changes_the_channel()
    {
        const string Title = "text_key_mercenary_command_2";
        var aldric = scenario.StartInTown();
        var brenna = scenario.StartInTown("Brenna", level: 30, slot: 1, (hero, _) => hero.JoinGuild("Dawnwatch"));
        long accountOfBrenna = brenna.Account.a_lSerialNO;
        aldric.WaitForText("<Dawnwatch>");

        // Brenna walks. Aldric sees her in the same place.
        Hold(brenna, Key.A);
        var heroOfBrenna = brenna.Town.a_vMainChar!.Owner;
        aldric.WaitFor(() =>
            Vector3.Distance(aldric.Town.FindCHAR(accountOfBrenna)!.Owner.Position, heroOfBrenna.Position) < 0.3f
        );

        // She gets a title for hiring mercenaries, which appears below her name.
        scenario.InService(service =>
            MercenaryPoints.Add(Hero.FindCurrent(service, accountOfBrenna)!, KQ_MercenaryKindType.Command, 300)
        );
        brenna.Town.SendCC_MERCENARY_TITLE(Title);
        aldric.WaitForText(Localization.Get(Title));
        aldric.Picture("two");

        // She changes the channel, and disappears.
        var oldTown = brenna.Town;
        brenna.Tap("channel");
        brenna.WaitAndTap("Channel 2 (0)");
        brenna.Picture("channels");
        brenna.Press(Key.Enter);
        brenna.WaitFor(() => !oldTown.Exists(), Player.FramesToAScene);
        Assert.Equal("Channel 2", brenna.SettleInTown().TextOf("channel"));
        aldric.WaitFor(() => !aldric.Shows("Brenna") && aldric.Town.FindCHAR(accountOfBrenna) == null);
    }

    [Fact]
    public void Players_return_to_the_same_town_channel_after_a_raid_menu_or_a_stage()
    {
        var player = scenario.StartInTown(level: 45);

        // Change to the second channel of the town.
        var oldTown = player.Town;
        player.Room.SendCS_CHANGEGROUP_REQ(nGroupID: 2, nMapID: 0, lTargetID: 0);
        player.WaitFor(() => !oldTown.Exists(), Player.FramesToAScene);

        // Go to the hall where players wait for a raid, and come back.
        player.SettleInTown().GatherForRaid().Back();
        Assert.Equal("Channel 2", player.SettleInTown().TextOf("channel"));

        // Enter a trial, and leave it.
        player.EnterStage(StageIds.Trial).Back();
        player.WaitAndTap("exit");
        Assert.Equal("Channel 2", player.SettleInTown().TextOf("channel"));
    }

    [Fact]
    public void Heroes_arriving_at_the_same_place_move_apart_on_every_client()
    {
        // First the players arrive one after the other.
        List<Player> players = [];
        for (int number = 0; number < 5; number++)
            players.Add(scenario.StartInTown($"Hero{number}", slot: (byte)(number % 3)));
        AssertHeroesStandApart("arrived");

        // Then they arrive all at once.
        players.ForEach(player => player.GoTo(KQ_ResMGR.CharacterScene));
        players.ForEach(player => player.Ask(() => KQ_ResMGR.a_inst).LoadScene(KQ_Constant.m_strSceneTown));
        players.ForEach(player => player.WaitForTown());
        AssertHeroesStandApart("arrived_at_once");

        void AssertHeroesStandApart(string picture)
        {
            players[0].WaitFor(() => players.TrueForAll(player => player.Town.a_vDicCHARs.Count == players.Count));
            players[0].Picture(picture, afterSeconds: 1.5f);
            foreach (var player in players)
            {
                // At most one other hero stands close to each. The number includes the hero itself.
                var positions = player.Town.a_vDicCHARs.Values.Select(hero => hero.Owner.Position).ToList();
                foreach (var position in positions)
                {
                    int heroesNearby = positions.Count(other => Vector3.Distance(other, position) < 1.2f);
                    Assert.InRange(heroesNearby, 1, 2);
                }
            }
        }
    }

    [Fact]
    public void Names_of_other_players_are_never_covered_by_the_panels_of_the_town()
    {
        const int Positions = 26;
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Brenna of Dawn", slot: 1);
        ada.WaitFor(() => ada.Town.a_vDicCHARs.Count == 2);
        var otherHero = ada.Town.FindCHAR(bo.Account.a_lSerialNO)!;
        var nameplate = otherHero.a_vDynamicGaugeCtrl!;
        var panels = new[] { "challenge", "items", "shop", "more" }
            .Select(name => ada.Widget(name).Get<Widget>()!)
            .ToList();

        // Put the other hero into two rows of places, in front of the own hero and behind. Some are out of view.
        int visibleNames = 0;
        for (int number = 0; number < Positions; number++)
        {
            var offset = new Vector3(number / 2 - 6, 0, number % 2 * 6 - 2);
            otherHero.ResetPOS(ada.Town.a_vMainChar!.Owner.Position + offset);
            ada.Wait(0.6f);
            var name = nameplate.m_vNameLabel!.ScreenBounds;
            bool isVisible = nameplate.m_vDisplay!.Get<Widget>()!.Alpha > 0 && !name.Intersect(Screen.Bounds).IsEmpty;
            if (!isVisible)
                continue;

            visibleNames++;
            Assert.All(panels, panel =>
                Assert.True(panel.ScreenBounds.Intersect(name).IsEmpty, $"{name} is under {panel.Owner.Name}")
            );
        }

        // The test has checked enough names, and some places really were out of view.
        Assert.InRange(visibleNames, 15, Positions - 2);
    }

    [Fact]
    public void Night_in_town_lasts_from_7_pm_to_7_am()
    {
        var player = scenario.StartInTown();

        // These are times of the player's own clock.
        Assert.False(IsNightAt(18, 59));
        Assert.True(IsNightAt(19, 0));
        Assert.True(IsNightAt(6, 59));
        Assert.False(IsNightAt(7, 0));
        Assert.True(IsNightAt(23, 0));
        player.Picture("night");

        bool IsNightAt(int hour, int minute)
        {
            Time.DeviceNow = new DateTime(2030, 1, 9, hour, minute, 0);
            player.Step();
            bool isNight = player.Town.GetSquareUIObject(KQ_SquareUI.KQ_SquareUIGroupType.night)!.Active;
            bool isDay = player.Town.GetSquareUIObject(KQ_SquareUI.KQ_SquareUIGroupType.morning)!.Active;
            Assert.NotEqual(isNight, isDay);
            return isNight;
        }
    }

    [Fact]
    public void The_statue_shows_the_arena_champion_in_full_gear_and_can_change_every_hour()
    {
        using var world = new Scenario(setup: new() { Residents = true });
        var player = world.StartInTown();
        var statue = player.Town.a_vChampionCTRL!;
        string firstChampion = player.TextOf("champion");
        player.Picture("statue");

        // Full gear consists of ten items.
        Assert.Equal(10, statue.a_vGEARs.Count(item => item != null));

        // A click on the statue opens a window.
        player.TapAt(player.PointAt(statue.Owner.Find<KQ_CharacterCtrl>()!));
        player.WaitFor(() => player.Town.a_bShowsPopup);
        player.SettleInTown();

        // It is 10:10, so the statue checks in 50 minutes whether there is another champion. Now the player gets enough
        // arena points for that.
        Assert.InRange(statue.a_fRefreshTime, 45 * 60, 50 * 60);
        long account = player.Account.a_lSerialNO;
        world.InService(service => ArenaStandings.AddPoints(Hero.FindCurrent(service, account)!, 4000));
        world.Advance(TimeSpan.FromHours(1));
        player.WaitFor(() => player.TextOf("champion") != firstChampion, frames: 1500);
        Assert.Equal(player.Account.a_strNickName, player.TextOf("champion"));
        player.Picture("next statue");
        Assert.Single(statue.Owner.FindAll<KQ_CharacterCtrl>());
        Assert.Equal(2, CountChampionLoads());

        // The champion may have changed their gear in the meantime, so the town loads it again.
        player.GoTo(KQ_Constant.m_strSceneShop).GoTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => CountChampionLoads() == 3);

        int CountChampionLoads() => world.Faults.CountOf(KQ_API.kq_load_arena_champion_info);
    }

    [Fact]
    public void The_statue_does_not_load_the_champions_gear_again_if_the_champion_is_still_the_same()
    {
        using var world = new Scenario(setup: new() { Residents = true });
        var player = world.StartInTown();
        var statue = player.Town.a_vChampionCTRL!;

        // Every hour, the game asks the service who is the champion. This reply names the one whom the statue already
        // shows.
        var sameChampion = new ReplyRow
        {
            ["Char No"] = statue.a_lCharNo,
            ["NickName"] = player.TextOf("champion"),
            ["GameDB"] = 1,
            ["Rank Second"] = 0,
        };

        // The game reads the reply.
        statue.ParseHeader(JsonNode.Parse(new Reply(sameChampion).ToString())!["table0"]![0]!);

        // So there is no need to load the class and the gear of the champion.
        Assert.False(statue.canParseRemain);
    }

    [Fact]
    public void A_crowded_town_allocates_nothing()
    {
        const int OtherHeroes = 29;
        var player = scenario.StartInTown();
        var town = player.Town;

        // Wait until the side buttons have folded.
        player.Feed.Move(new(0, -60));
        player.WaitLong(6);
        Assert.False(player.CanTap("friends"));

        // Let many heroes walk to two of the NPCs.
        for (int number = 0; number < OtherHeroes; number++)
        {
            byte heroClass = (byte)(1 + number % 3);
            var record = KQ_CharacterDB.CreateDB(
                vGEARs: null,
                vSKILLs: null,
                vCOSTUMEs: null,
                vANCIENTs: null,
                lEXP: 0,
                heroClass,
                KQ_GearSetType.set_0
            );
            var position = new Vector3(number % 10 - 5, 0, number / 10 - 4);
            var hero = (KQ_CharacterCtrl)
                town.CreateUnit(
                    record,
                    vSpawn: null,
                    KQ_UnitType.Char,
                    position,
                    position,
                    vROT: default,
                    bDoSpawnANI: false,
                    iInstID: 0
                )!;
            hero.m_lUnitID = 9000 + number;
            town.RegCHAR(hero, lHostID: 0, bMercenarySkill: false);
            hero.RunTO((KQ_AnimatableUnit)town.m_vSceneUNITs![1 + number % 2]!);
        }

        // In 40 frames, the game must not allocate a single byte, so that it never has to pause for garbage collection.
        Assert.Equal(0, player.BytesOfFrames(40));

        // All of them were really walking.
        int walkingHeroes = town.a_vDicCHARs.Values.Count(hero =>
            hero.a_vAISkill?.IsMoveSKILL() == true && hero.Owner.Position.Z > -1
        );
        Assert.Equal(OtherHeroes, walkingHeroes);
    }

    private static void Hold(Player player, Key key)
    {
        player.Feed.KeyDown(key);
        player.Wait(0.5f);
        player.Feed.KeyUp(key);
    }
}
