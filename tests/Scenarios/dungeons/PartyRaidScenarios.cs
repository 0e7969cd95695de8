using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests party raids. Two companions fight beside the player's hero. They are copies of friends' heroes, of other
/// players' heroes or of the player's own second hero, and the game controls them. Before a raid, the player chooses
/// them, and a card with a kind of gear as the reward.
/// </summary>
public sealed class PartyRaidScenarios : IDisposable
{
    private const string Friend = "Brynn";

    /// <summary>The list of companions shows the player's second hero by their level.</summary>
    private const string SecondHero = "Lv. 15";

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_party_raid_needs_a_reward_card_and_two_different_companions()
    {
        var player = StartInTown();
        OpenPartyRaids(player);
        AssertRaidCannotStart(player, "Choose a reward card");
        player.WaitAndTap("card3");
        AssertRaidCannotStart(player, "two companions");
        InviteFriend(player);

        // The list for the second seat doesn't offer the friend again, so her name is only beside the first seat.
        player.WaitAndTap("raidCompanion2");
        player.Wait(1);
        Assert.Single(player.Texts, text => text == Friend);
        player.TapInRow(SecondHero, "invite");
        player.Picture("raid");

        // Now everything is chosen, so Enter starts the raid.
        player.EnterStageBy(StageIds.Raid, () => player.Press(Key.Enter));
    }

    [Fact]
    public void A_won_party_raid_pays_an_item_of_the_kind_on_the_chosen_card()
    {
        const string AccessoryCard = "card3";
        var player = StartInTown();
        int oldItemCount = player.HeroRecord.a_vITEMs.Count;
        EnterRaid(player, AccessoryCard);

        WinAtOnce(player);
        player.Picture("raid_cards");
        CloseRewardCards(player);
        player.Tap("lobby");
        player.ArriveInTown().AssertSameDataAsService();

        // All cards of the first raid pay a rare item.
        var reward = Assert.Single(player.HeroRecord.a_vITEMs.Skip(oldItemCount));
        Assert.Equal(KQ_ItemGradeType.rare, reward.a_eGrade);
        Assert.True(reward.a_vItemData!.a_eEquipPartID >= KQ_EquipPart.amulet, "The reward is no accessory.");
    }

    [Fact]
    public void Each_of_the_three_heroes_in_a_party_raid_does_a_part_of_the_damage()
    {
        var player = StartInTown();
        EnterRaid(player);

        TakePicturesInMiddleOfFight(player);
        player.FightAndWin();

        // Each share is a part of the whole damage, which is 1.
        Assert.Equal(3, player.RaidContributions.Length);
        Assert.All(player.RaidContributions, share => Assert.InRange(share, 0.01f, 0.9f));
    }

    [Fact]
    public void A_party_raid_can_be_repeated_without_choosing_the_card_and_the_companions_again()
    {
        var player = StartInTown();
        EnterRaid(player);
        WinAtOnce(player);
        CloseRewardCards(player);

        // The default button of the result starts the next raid with the same companions.
        player.Picture("raid_result");
        Assert.Equal("againRaid", DungeonScenarios.DefaultButtonOfResult());
        player.EnterStageBy(StageIds.Raid, () => player.Tap("againRaid")).Wait(1);
        Assert.Equal(Friend, player.Stage.GetBotChar(iIndex: 0)!.a_strNickName);

        // The menu in town remembers the card and the companions too, so Enter starts the raid at once.
        LoseAndReturnToTown(player);
        player.OpenRaids().Tap("partyRaid");
        player.Wait(0.5f);
        player.EnterStageBy(StageIds.Raid, () => player.Press(Key.Enter));
    }

    [Fact]
    public void A_party_raid_does_not_change_the_players_second_hero_who_fights_as_a_companion()
    {
        var player = StartInTown();
        var secondHero = player.Account.GetCharDB(1)!;
        string itemsBeforeRaid = DescribeItems(secondHero);
        int attackBeforeRaid = secondHero.GetSTAT(KQ_StatType.AP);
        EnterRaid(player);

        // The companion has copies of the skills. With the same objects, the raid would change the second hero's too.
        var companion = player.Stage.GetBotChar(iIndex: 1)!.a_vCharacterDB!;
        Assert.Empty(companion.a_dicSKILLs.Values.Intersect(secondHero.a_dicSKILLs.Values));

        // Lose the raid, and return to town.
        Player.KillHero(player.HeroInStage);
        player.WaitAndTap("giveUp");
        player.WaitAndTap("lobby");
        player.ArriveInTown();

        Assert.Equal(itemsBeforeRaid, DescribeItems(secondHero));
        Assert.Equal(attackBeforeRaid, secondHero.GetSTAT(KQ_StatType.AP));

        static string DescribeItems(KQ_CharacterDB hero) =>
            string.Join(' ', hero.a_vITEMs.Select(item => item.ToJSON()));
    }

    /// <summary>Players can pay odin to revive a companion.</summary>
    [Fact]
    public void The_revival_of_a_raid_companion_is_not_charged_twice_if_the_first_reply_was_lost()
    {
        const int PriceOfRevival = 100;
        var player = StartInTown(hero => hero.SetAmount(odin, PriceOfRevival));
        EnterRaid(player);
        var companion = player.Stage.GetBotChar(iIndex: 1)!;
        Player.KillHero(companion);

        // The service charges all odin, but its reply is lost, so the companion does not revive yet.
        player.LoseReply(scenario.Faults, KQ_API.kq_bot_rivival, () => player.WaitAndTap("revive"));

        // On the second try, the game notices that it has missed something, and loads the account again.
        player.WaitAndTap("revive");
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);

        // Now the companion revives, although the player has no odin left.
        player.WaitAndTap("revive");
        player.WaitFor(() => !companion.IsDie() && player.AmountOf(odin) == 0);
    }

    /// <summary>A raid is lost when the player's hero and both companions are dead.</summary>
    [Fact]
    public void A_raid_is_not_lost_while_a_companions_revival_is_being_paid_for()
    {
        var player = StartInTown();
        EnterRaid(player);
        KQ_CharacterCtrl[] companions = [player.Stage.GetBotChar(iIndex: 0)!, player.Stage.GetBotChar(iIndex: 1)!];
        Array.ForEach(companions, Player.KillHero);
        FailToPayForRevival(player);

        // The hero dies too. That looks like a defeat, but the player can still try to pay again.
        DieAndLetTimeRunOut(player);
        player.TapButton("text_key_ui_popup_retry");
        player.WaitFor(() => Array.Exists(companions, companion => !companion.IsDie()));

        // A companion lives again, so the game has not reported a defeat to the service.
        player.Wait(1);
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_pve_stage_result));
    }

    [Fact]
    public void A_locked_raid_names_the_raid_that_unlocks_it()
    {
        var player = scenario.StartInTown(level: 24);
        player.OpenRaids().Tap("partyRaid");
        player.CloseHelp("raid.html").WaitAndTap("level1");

        // The player has selected the second raid ("level1"), without having cleared the first one.
        Assert.Equal("barred", player.Widget("raidStart/button").Get<Button>()!.Style);
        player.Tap("raidStart");

        player.WaitForText("Clear The Warlord's Den first.");
    }

    [Fact]
    public void The_list_of_raid_companions_can_be_searched_by_name_and_leads_to_profiles()
    {
        using var world = CreateWorldWithResidents();
        var (player, friend) = StartWithResidentAsFriend(world);
        OpenCompanionList(player, friend);
        OpenAndCloseProfile(player, SecondHero);

        // After a search that finds nobody, the list is still complete.
        AssertSearchFails(player, "Ada", "That's your own name.");
        AssertSearchFails(player, "Nobody", "No one on the list has that name.");
        Assert.True(player.Shows(SecondHero));

        // A search for the friend hides all others.
        Search(player, friend);
        player.Picture("raid_search");
        Assert.False(player.Shows(SecondHero));
        OpenProfile(player, friend);
    }

    /// <summary>Residents are simulated players.</summary>
    [Fact]
    public void Residents_fight_as_raid_companions_with_their_own_skills_and_costume()
    {
        using var world = CreateWorldWithResidents();
        var (player, nameOfFriend) = StartWithResidentAsFriend(world);
        ChooseRewardCard(player);
        Invite(player, seat: "raidCompanion1", nameOfFriend);
        Invite(player, seat: "raidCompanion2", SecondHero);
        player.EnterStageBy(StageIds.Raid, () => player.Press(Key.Enter)).FightAndWin();
        player.Picture("raid_won", afterSeconds: 0);

        // The friend has brought skills and a costume.
        var friend = player.Stage.GetBotChar(iIndex: 0)!.a_vCharacterDB!;
        Assert.Contains(friend.GetActiveCharSLOTSKILLs()!, skill => skill != null);
        Assert.Contains(friend.a_vCOSTUMEITEMs, costume => costume.IsEquip(friend) == KQ_EquipType.currentslot);

        AssertBothCompanionsHaveFought(player);
    }

    /// <summary>Creates a world in which residents, who are simulated players, have accounts and heroes.</summary>
    private static Scenario CreateWorldWithResidents() =>
        new(setup: new ServiceSetup { Timetable = true, Residents = true });

    /// <summary>
    /// Makes a resident of about level 14, who wears a costume, a friend of the player. Returns their nickname.
    /// </summary>
    private static string BefriendResident(Hero hero)
    {
        var service = hero.Service;
        var resident = Residents.GetHeroes(service, world: 1).MinBy(one => Math.Abs(one.Level - 14))!;
        var costume = Costumes.Grant(resident, Costumes.KindsFor(resident)[0]);
        service.Db.Execute($"UPDATE costume SET worn = 1 WHERE guid = {costume.a_lGUID}");
        Friends.AddFriendship(service, resident.Account, hero.Account);
        return service.Db.QueryScalar<string>($"SELECT nickname FROM account WHERE serial = {resident.Account}")!;
    }

    /// <summary>
    /// Starts in town with a player who has a second hero, and a resident as a friend. Also returns the friend's name.
    /// </summary>
    private static (Player Player, string Friend) StartWithResidentAsFriend(Scenario world)
    {
        string friend = "";
        var player = world.StartInTown("Ada", level: 24, prepare: (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, level: 15, slot: 1);
            Characters.SelectHero(hero);
            friend = BefriendResident(hero);
        });
        return (player, friend);
    }

    /// <summary>Starts in town with a player who has a second hero and a friend.</summary>
    private Player StartInTown(Action<Hero>? prepare = null) => scenario.StartInTown(level: 20, prepare: (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, level: 15, slot: 1);
            Characters.SelectHero(hero);
            hero.AddFriend(Friend, level: 25, slot: 2);
            prepare?.Invoke(hero);
        });

    /// <summary>Enters a raid with the friend and the second hero as companions.</summary>
    private static void EnterRaid(Player player, string rewardCard = "card0")
    {
        ChooseRewardCard(player, rewardCard);
        Invite(player, seat: "raidCompanion1", Friend);
        Invite(player, seat: "raidCompanion2", SecondHero);
        player.EnterStageBy(StageIds.Raid, () => player.Press(Key.Enter)).Wait(2);
    }

    /// <summary>Opens the menu of party raids for the first time, and chooses a reward card.</summary>
    private static void ChooseRewardCard(Player player, string rewardCard = "card0")
    {
        player.OpenRaids().Tap("partyRaid");
        player.CloseHelp("raid.html").WaitAndTap(rewardCard);
    }

    private static void Invite(Player player, string seat, string companion)
    {
        player.WaitAndTap(seat);
        player.WaitForText(companion);
        player.Wait(1);
        player.TapInRow(companion, "invite");

        // A friend's hero has to be loaded first.
        player.WaitFor(() => player.Find("companions") == null);
    }

    private static void OpenPartyRaids(Player player)
    {
        player.OpenRaids().Picture("raid_select");
        player.Tap("partyRaid");
        player.CloseHelp("raid.html");
    }

    /// <summary>Tries to start the raid with Enter, and checks that a message says what is missing.</summary>
    private static void AssertRaidCannotStart(Player player, string message)
    {
        player.Press(Key.Enter);
        player.ConfirmMessageBox(message);
    }

    private static void InviteFriend(Player player)
    {
        player.WaitAndTap("raidCompanion1");
        player.WaitForText(Friend);
        player.Picture("raid_companions");
        player.TapInRow(Friend, "invite");
    }

    private static void OpenCompanionList(Player player, string friend)
    {
        ChooseRewardCard(player);
        player.WaitAndTap("raidCompanion1");
        player.WaitForText(friend);
    }

    /// <summary>Opens a profile from the list of companions.</summary>
    private static void OpenProfile(Player player, string name)
    {
        player.TapInRow(name, "look");
        player.WaitFor(() => player.Town.ShowsProfile);
    }

    private static void OpenAndCloseProfile(Player player, string name)
    {
        OpenProfile(player, name);
        player.Picture("raid_helper", afterSeconds: 1);
        player.PressEscape();
        player.Wait(0.5f);
    }

    /// <summary>Searches the list of companions.</summary>
    private static void Search(Player player, string name)
    {
        player.WaitAndTap("name");
        player.Type(name);
        player.Tap("search");
    }

    private static void AssertSearchFails(Player player, string name, string message)
    {
        Search(player, name);
        player.ConfirmMessageBox(message);
    }

    /// <summary>Tries to revive a companion, but the service refuses the payment and the automatic retry.</summary>
    private void FailToPayForRevival(Player player)
    {
        scenario.Faults.Fail(KQ_API.kq_bot_rivival, Fault.Refused, times: 2);
        player.WaitAndTap("revive");
        player.WaitForMessageBox("text_key_error_connect");
    }

    /// <summary>Lets the player's hero die, and waits until nobody can be revived any more.</summary>
    private static void DieAndLetTimeRunOut(Player player)
    {
        Player.KillHero(player.HeroInStage);
        player.WaitFor(() => player.Stage.a_vResultUI is { HasFailed: true }, frames: 1200);
        player.WaitLong(5);
    }

    private static void AssertBothCompanionsHaveFought(Player player)
    {
        // They are closer to the boss than the player's hero.
        float heroPosition = player.HeroInStage.Owner.Position.Z;
        Assert.True(player.Stage.GetBotChar(iIndex: 0)!.Owner.Position.Z > heroPosition);
        Assert.True(player.Stage.GetBotChar(iIndex: 1)!.Owner.Position.Z > heroPosition);

        // The three shares add up to the whole damage, which is 1. Each is rounded down by up to 0.01.
        Assert.InRange(player.RaidContributions.Sum(), 0.97f, 1.001f);
    }

    /// <summary>Takes pictures of the fight and of the pause menu, and lets the fight go on.</summary>
    private static void TakePicturesInMiddleOfFight(Player player)
    {
        player.Fight(() => player.RaidContributions.Sum() > 0.4f).Picture("raid_fight", afterSeconds: 0);
        player.PressEscape();
        player.Picture("raid_pause");
        player.WaitAndTap("resume");
        player.WaitFor(() => !player.HasResultWindow);
    }

    /// <summary>Loses the current raid, and checks that it has paid nothing.</summary>
    private static void LoseAndReturnToTown(Player player)
    {
        int itemsBeforeDefeat = player.HeroRecord.a_vITEMs.Count;
        Player.KillHero(player.HeroInStage);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Picture("raid_death");
        player.Tap("giveUp");
        player.Picture("raid_failed");
        player.WaitAndTap("lobby");
        player.ArriveInTown().AssertSameDataAsService();
        Assert.Equal(itemsBeforeDefeat, player.HeroRecord.a_vITEMs.Count);
    }

    /// <summary>Ends the fight with a victory, and waits until the reward cards have appeared.</summary>
    private static void WinAtOnce(Player player)
    {
        player.WinStage();
        player.WaitFor(() => player.HasWonStage);
        player.Wait(3);
    }

    /// <summary>Turns and closes the reward cards, until the result below them can be used.</summary>
    private static void CloseRewardCards(Player player)
    {
        while (!player.CanTap("againRaid"))
        {
            player.PressEscape();
            player.Wait(1);
        }
    }
}
