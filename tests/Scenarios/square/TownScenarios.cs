using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the town: how heroes walk, meet each other and visit the NPCs, who open the menus of the modes.
/// <see cref="TownButtonScenarios"/> tests the buttons, and <see cref="TownArrivalScenarios"/> what opens by itself.
/// </summary>
public sealed class TownScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;

    private static readonly KQ_ContentsMoveNPCType[] NpcsWithMenu =
    [
        KQ_ContentsMoveNPCType.valor,
        KQ_ContentsMoveNPCType.battlefield,
        KQ_ContentsMoveNPCType.arena,
        KQ_ContentsMoveNPCType.kaya,
        KQ_ContentsMoveNPCType.raid,
        KQ_ContentsMoveNPCType.dayli,
    ];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_hero_walks_by_keys_and_by_dragging_unless_a_menu_is_open()
    {
        var player = scenario.StartInTown();
        player.Picture("town");

        // Within half a second, the hero walks some metres: to the right by key, and to the left by dragging.
        Assert.InRange(MeasureWayToTheRight(player, () => Hold(player, Key.D)), 1, 4);
        Assert.InRange(MeasureWayToTheRight(player, () => DragToTheLeft(player)), -4, -1);

        // While the options are open, the hero doesn't move.
        player.Tap("options");
        Assert.Equal(0, MeasureWayToTheRight(player, () => Hold(player, Key.D)), 0.01f);
        player.PressEscape();
        player.Wait(0.3f);

        // A short message that closes by itself is no menu, so the hero can walk.
        player.Town.SimpleMessageBox("A short message");
        Assert.InRange(MeasureWayToTheRight(player, () => Hold(player, Key.D)), 1, 4);
    }

    /// <summary>The NPC of the adventures opens the world map.</summary>
    [Fact]
    public void The_hero_walks_to_an_NPC_whom_the_player_has_clicked_or_chosen_on_another_screen()
    {
        const KQ_ContentsMoveNPCType Nobody = KQ_ContentsMoveNPCType.count;
        var player = scenario.StartInTown();

        // Click the NPC.
        var npc = player.ScreenPositionOf(player.Town.m_vSceneUNITs![(int)KQ_ContentsMoveNPCType.adventure]!);
        player.InputQueue.Move(npc);
        player.Picture("hover");
        player.TapAt(npc);
        player.WaitForScene(Map);

        // On another screen, the player has chosen the same NPC. So the hero walks there on arrival in town.
        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_ContentsMoveNPCType.adventure;
        player.GoTo(KQ_Constant.m_strSceneTown).WaitForScene(Map);

        // The game has forgotten the choice, so the hero will walk nowhere on the next arrival.
        Assert.Equal(Nobody, KQ_ResMGR.a_inst.a_eMoveToNPC);
    }

    /// <summary>Of the two NPCs, one opens another screen, and the other a window.</summary>
    [Theory]
    [InlineData(KQ_ContentsMoveNPCType.adventure)]
    [InlineData(KQ_ContentsMoveNPCType.dayli)]
    public void Opening_the_options_on_the_way_to_an_NPC_stops_the_hero(KQ_ContentsMoveNPCType npc)
    {
        var player = scenario.StartInTown();
        var town = player.Town;
        town.MoveToNPC(npc);
        player.Wait(0.3f);

        // Six seconds would be enough for the way. But the options are still open, and the town too.
        player.Tap("options");
        player.WaitLong(6);
        Assert.True(player.CanTap("close"));
        Assert.True(town.Exists());

        // Close the options. The hero doesn't walk on, so the NPC opens nothing, and the keys work again.
        player.PressEscape();
        player.Wait(2);
        Assert.True(town.Exists());
        Assert.True(town.EnableKeyINPUT());
    }

    [Fact]
    public void Every_NPC_opens_a_menu_when_the_hero_arrives_and_again_while_the_hero_is_still_there()
    {
        var player = scenario.StartInTown(level: 60);
        var town = player.Town;
        foreach (var type in NpcsWithMenu)
        {
            // The hero walks to the NPC. The menu must not open before the hero is there.
            var npc = town.m_vPosts![(int)type]!;
            town.MoveToNPC(type);
            player.WaitFor(() => IsMenuOpen(town));
            Assert.True(npc.HasVisitor, $"The menu of {type} opened too early.");

            // Close the menu. The other NPCs must not talk, and their names must not cover the name of this one.
            player.ArriveInTown().Picture($"{type}");
            AssertOthersAreSilentAndCoverNoName(town, npc);

            // The hero is still there, so the menu opens at once.
            town.MoveToNPC(type);
            Assert.True(IsMenuOpen(town));
            player.ArriveInTown();
        }
    }

    [Fact]
    public void An_NPC_opens_the_menu_only_if_the_hero_stops_there()
    {
        // The hero begins on the right of the NPC.
        var player = scenario.StartInTown();
        var town = player.Town;
        var npc = town.m_vPosts![(int)KQ_ContentsMoveNPCType.dayli]!;
        town.a_vMainChar!.ResetPOS(npc.Owner.Position + new Vector3(4, 0, -1.7f));

        // Walk past the NPC to the left. No menu opens.
        player.InputQueue.KeyDown(Key.A);
        player.WaitFor(() => npc.HasVisitor, frames: 60);
        player.WaitFor(() => !npc.HasVisitor, frames: 120);
        Assert.False(IsMenuOpen(town));
        player.InputQueue.KeyUp(Key.A);

        // Walk back to the right, and stop beside the NPC. The menu opens.
        player.InputQueue.KeyDown(Key.D);
        player.WaitFor(() => npc.HasVisitor, frames: 60);
        player.InputQueue.KeyUp(Key.D);
        player.WaitFor(() => IsMenuOpen(town), frames: 60);

        // Close the menu. With a gamepad, the player can open it again.
        player.ArriveInTown().Press(Key.PadSouth);
        Assert.True(IsMenuOpen(town));
    }

    [Fact]
    public void Players_in_the_same_town_channel_see_each_others_guild_position_and_title()
    {
        var aldric = scenario.StartInTown();
        var brenna = scenario.StartInTown("Brenna", level: 30, slot: 1, (hero, _) => hero.JoinGuild("Dawnwatch"));
        long accountOfBrenna = brenna.Account.a_lSerialNO;
        aldric.WaitForText("<Dawnwatch>");

        // Brenna walks, but not to the side, where buttons would hide her name. Aldric sees her hero where she does.
        Hold(brenna, Key.S);
        var heroOfBrenna = brenna.Town.a_vMainChar!.Owner;
        aldric.WaitFor(() =>
            Vector3.Distance(aldric.Town.FindCHAR(accountOfBrenna)!.Owner.Position, heroOfBrenna.Position) < 0.3f
        );

        string title = EarnMercenaryTitle(brenna);
        aldric.WaitForText(title);
        aldric.Picture("two");

        // Brenna changes to the second channel, where nobody is. Aldric doesn't see her any more.
        ChangeToSecondChannel(brenna);
        aldric.WaitFor(() => !aldric.Shows("Brenna") && aldric.Town.FindCHAR(accountOfBrenna) == null);
    }

    /// <summary>The town has several channels. Players who return want to meet the same people again.</summary>
    [Fact]
    public void Players_return_to_their_old_town_channel_from_the_raid_hall_and_from_a_stage()
    {
        var player = scenario.StartInTown(level: 45);

        // Change to the second channel of the town.
        var oldTown = player.Town;
        player.Room.SendCS_CHANGEGROUP_REQ(nGroupID: 2, nMapID: 0, lTargetID: 0);
        player.WaitFor(() => !oldTown.Exists(), Player.FramesToAScene);

        // Go to the hall where players wait for a raid, and come back.
        player.ArriveInTown().EnterRaidHall().PressEscape();
        Assert.Equal("Channel 2", player.ArriveInTown().TextOf("channel"));

        // Enter a trial, and leave it.
        player.EnterStage(StageIds.Trial).PressEscape();
        player.WaitAndTap("exit");
        Assert.Equal("Channel 2", player.ArriveInTown().TextOf("channel"));
    }

    /// <summary>
    /// The name above another player's hero moves aside or disappears if a panel of the town would cover it.
    /// </summary>
    [Fact]
    public void Visible_names_of_other_players_are_never_under_a_panel_of_the_town()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Brenna of Dawn", slot: 1);
        ada.WaitFor(() => ada.Town.a_vDicCHARs.Count == 2);
        var otherHero = ada.Town.FindCHAR(bo.Account.a_lSerialNO)!;
        var panels = FindPanels(ada);

        // Put the other hero at many places, where the name is either visible and not covered, or hidden.
        int visibleNames = 0;
        int hiddenNames = 0;
        foreach (var place in GetPlacesNear(ada.Town.a_vMainChar!))
        {
            otherHero.ResetPOS(place);
            ada.Wait(0.6f);
            if (IsNameVisible(otherHero))
            {
                visibleNames++;
                AssertNameIsNotCovered(otherHero, panels);
            }
            else
            {
                hiddenNames++;
            }
        }

        // Make sure that both cases have occurred.
        Assert.True(visibleNames >= 15);
        Assert.True(hiddenNames >= 2);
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

    /// <summary>
    /// The town has a statue of the hero with the most arena points. Here, that hero belongs to a resident, which is a
    /// simulated player.
    /// </summary>
    [Fact]
    public void The_statue_shows_the_arena_champion_in_full_gear_and_can_be_clicked()
    {
        const int GearSlots = 10;
        using var world = new Scenario(setup: new() { Residents = true });
        var player = world.StartInTown();
        var statue = player.Town.a_vChampionCTRL!;
        player.Picture("statue");
        Assert.Equal(GearSlots, statue.a_vGEARs.Count(item => item != null));

        // A click on the statue opens a popup.
        player.TapAt(player.ScreenPositionOf(statue.Owner.Find<KQ_CharacterCtrl>()!));
        player.WaitFor(() => player.Town.a_bShowsPopup);
    }

    /// <summary>At first, the champion is a resident, which is a simulated player.</summary>
    [Fact]
    public void The_statue_shows_a_new_champion_at_the_next_full_hour()
    {
        using var world = new Scenario(setup: new() { Residents = true });
        var player = world.StartInTown();
        var statue = player.Town.a_vChampionCTRL!;
        Assert.NotEqual(player.Account.a_strNickName, player.TextOf("champion"));

        // The player gets more arena points than the champion has.
        long account = player.Account.a_lSerialNO;
        world.InService(service => ArenaStandings.AddPoints(Hero.FindCurrent(service, account)!, 4000));

        // It is 10:10 now, so the game checks in 50 minutes whether there is another champion.
        Assert.InRange(statue.a_fRefreshTime, 45 * 60, 50 * 60);
        world.AdvanceClock(TimeSpan.FromHours(1));
        player.WaitFor(() => player.TextOf("champion") == player.Account.a_strNickName, frames: 1500);
        player.Picture("next statue");

        // The new figure has replaced the old one. The gear of each champion was loaded once.
        Assert.Single(statue.Owner.FindAll<KQ_CharacterCtrl>());
        Assert.Equal(2, CountLoadsOfChampion(world));
    }

    /// <summary>
    /// Every hour, the game asks the service who is the champion. If it is still the same hero, the game doesn't load
    /// the gear again until the next visit to the town.
    /// </summary>
    [Fact]
    public void The_gear_of_the_same_champion_is_loaded_once_for_each_visit_to_the_town()
    {
        using var world = new Scenario(setup: new() { Residents = true });
        var player = world.StartInTown();
        Assert.Equal(1, CountLoadsOfChampion(world));

        // During the visit, the service replies that the champion is still the same.
        ReceiveSameChampion(player);
        bool mustLoadGear = player.Town.a_vChampionCTRL!.canParseRemain;
        Assert.False(mustLoadGear);

        // Leave the town, and come back. The gear is loaded for the second time.
        player.GoTo(KQ_Constant.m_strSceneShop).GoTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => CountLoadsOfChampion(world) == 2);
    }

    /// <summary>The game must never pause for garbage collection, so its frames must not allocate memory.</summary>
    [Fact]
    public void A_crowded_town_allocates_nothing()
    {
        const int OtherHeroes = 29;
        var player = scenario.StartInTown();

        // Move the mouse away from the side buttons, and wait until they have folded. Then only the heroes move.
        player.InputQueue.Move(new(0, -60));
        player.WaitLong(6);
        Assert.False(player.CanTap("friends"));

        for (int number = 0; number < OtherHeroes; number++)
            AddWalkingHero(player.Town, number);

        Assert.Equal(0, player.BytesAllocatedInFrames(40));

        // All heroes have left their first places, where Z is below -1, and are still walking.
        int walkingHeroes = player.Town.a_vDicCHARs.Values.Count(hero =>
            hero.a_vAISkill?.IsMoveSKILL() == true && hero.Owner.Position.Z > -1
        );
        Assert.Equal(OtherHeroes, walkingHeroes);
    }

    /// <summary>True if an NPC has opened a menu. Then the keys don't move the hero.</summary>
    private static bool IsMenuOpen(KQ_SquareUI town) => !town.EnableKeyINPUT();

    /// <summary>
    /// Checks the NPCs whom the hero is not visiting: they don't talk, and their names don't cover the name of the
    /// visited one.
    /// </summary>
    private static void AssertOthersAreSilentAndCoverNoName(KQ_SquareUI town, TownNpc visited)
    {
        var nameOfVisited = GetNamePlate(visited).ScreenBounds;
        foreach (var other in town.m_vPosts!.Where(npc => !npc!.HasVisitor))
        {
            var otherName = GetNamePlate(other!);
            bool coversName = otherName.Alpha > 0 && !otherName.ScreenBounds.Intersect(nameOfVisited).IsEmpty;
            Assert.False(coversName, $"{other} covers {visited}");
            Assert.NotEqual(true, other!.m_vKeeper!.a_vSpeechBubbleCtrl?.m_vChatOBJ?.Active);
        }

        static Widget GetNamePlate(TownNpc npc) => npc.m_vPlateTween!.Owner.Get<Widget>()!;
    }

    /// <summary>Returns the panels of the town that could cover the name of a hero.</summary>
    private static List<Widget> FindPanels(Player player)
    {
        string[] names = ["challenge", "items", "shop", "more"];
        return names.Select(name => player.Widget(name).Get<Widget>()!).ToList();
    }

    /// <summary>Returns 26 places: 13 in front of the hero, and 13 behind.</summary>
    private static IEnumerable<Vector3> GetPlacesNear(KQ_UnitBase hero)
    {
        for (int x = -6; x <= 6; x++)
        {
            yield return hero.Owner.Position + new Vector3(x, 0, -2);
            yield return hero.Owner.Position + new Vector3(x, 0, 4);
        }
    }

    private static bool IsNameVisible(KQ_UnitBase hero)
    {
        var nameplate = hero.a_vDynamicGaugeCtrl!;
        bool isOutsideScreen = nameplate.m_vNameLabel!.ScreenBounds.Intersect(Screen.Bounds).IsEmpty;
        bool isTransparent = nameplate.m_vDisplay!.Get<Widget>()!.Alpha == 0;
        return !isOutsideScreen && !isTransparent;
    }

    private static void AssertNameIsNotCovered(KQ_UnitBase hero, List<Widget> panels)
    {
        var name = hero.a_vDynamicGaugeCtrl!.m_vNameLabel!.ScreenBounds;
        Assert.All(panels, panel =>
            Assert.True(panel.ScreenBounds.Intersect(name).IsEmpty, $"{name} is under {panel.Owner.Name}")
        );
    }

    /// <summary>Adds the hero of another player, who walks to one of two NPCs.</summary>
    private static void AddWalkingHero(KQ_SquareUI town, int number)
    {
        const int FirstAccount = 9000;
        var heroClass = (KQ_ClassType)(1 + number % 3);
        var record = KQ_CharacterDB.CreateDB(heroClass);

        // The heroes begin in rows of ten.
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
        hero.m_lUnitID = FirstAccount + number;
        town.RegCHAR(hero, lHostID: 0, bMercenarySkill: false);
        hero.RunTO((KQ_AnimatableUnit)town.m_vSceneUNITs![1 + number % 2]!);
    }

    /// <summary>Gives the statue a reply of the service which says that the champion has not changed.</summary>
    private static void ReceiveSameChampion(Player player)
    {
        var statue = player.Town.a_vChampionCTRL!;
        var sameChampion = new ReplyRow
        {
            ["Char No"] = statue.a_lCharNo,
            ["NickName"] = player.TextOf("champion"),
            ["GameDB"] = 1,
            ["Rank Second"] = 0,
        };
        statue.ParseHeader(JsonNode.Parse(new Reply(sameChampion).ToString())!["table0"]![0]!);
    }

    /// <summary>Returns how often the game has loaded the gear of an arena champion.</summary>
    private static int CountLoadsOfChampion(Scenario world) => world.Faults.CountOf(KQ_API.kq_load_arena_champion_info);

    /// <summary>Returns how many metres the hero has moved to the right. To the left, they are negative.</summary>
    private static float MeasureWayToTheRight(Player player, Action walk)
    {
        float oldPosition = player.Town.a_vMainChar!.Owner.Position.X;
        walk();
        player.Wait(0.3f);
        return player.Town.a_vMainChar!.Owner.Position.X - oldPosition;
    }

    private static void DragToTheLeft(Player player)
    {
        player.InputQueue.TouchDown(new(60, -160));
        player.Step();
        player.InputQueue.Move(new(-40, -160));
        player.Wait(0.5f);
        player.Picture("dragging", afterSeconds: 0);
        player.InputQueue.TouchUp(new(-40, -160));
    }

    /// <summary>Holds a key for half a second.</summary>
    private static void Hold(Player player, Key key)
    {
        player.InputQueue.KeyDown(key);
        player.Wait(0.5f);
        player.InputQueue.KeyUp(key);
    }

    /// <summary>Opens the list of channels, and chooses the second one, where nobody is.</summary>
    private static void ChangeToSecondChannel(Player player)
    {
        var oldTown = player.Town;
        player.Tap("channel");
        player.WaitAndTap("Channel 2 (0)");
        player.Picture("channels");
        player.Press(Key.Enter);
        player.WaitFor(() => !oldTown.Exists(), Player.FramesToAScene);
        Assert.Equal("Channel 2", player.ArriveInTown().TextOf("channel"));
    }

    /// <summary>Gives the player a title for hiring many mercenaries, and returns it.</summary>
    private string EarnMercenaryTitle(Player player)
    {
        const string Title = "text_key_mercenary_command_2";
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            MercenaryPoints.Add(Hero.FindCurrent(service, account)!, KQ_MercenaryKindType.Command, 300)
        );
        player.Town.SendCC_MERCENARY_TITLE(Title);
        return Localization.Get(Title);
    }
}
