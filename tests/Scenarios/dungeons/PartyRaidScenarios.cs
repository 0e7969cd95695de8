using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests party raids. Two companions fight beside the player's hero. They are copies of friends' heroes, of other
/// players' heroes or of the player's own second hero, and the game controls them.
/// </summary>
public sealed class PartyRaidScenarios : IDisposable
{
    private const string Friend = "Brynn";

    /// <summary>The list of companions shows the player's second hero by their level.</summary>
    private const string SecondHero = "Lv. 15";

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>Two companions fight beside the player's hero. The game controls them.</summary>
    [Fact]
    public void A_party_raid_needs_a_reward_card_and_two_different_companions()
    {
        const string AccessoryCard = "card3";
        var player = StartInTown();
        player.OpenRaids().Picture("raid_select");
        player.Tap("partyRaid");
        player.CloseHelp("raid.html");

        // Enter should start the raid. First the card is missing, and then the companions.
        player.Press(Key.Enter);
        player.Agree("Choose a reward card");
        player.WaitAndTap(AccessoryCard);
        player.Press(Key.Enter);
        player.Agree("two companions");

        // Look at the profile of a friend before inviting her.
        player.WaitAndTap("raidCompanion1");
        player.WaitForText(Friend);
        player.Picture("raid_companions");
        player.TapInRow(Friend, "look");
        player.WaitFor(() => player.Town.ShowsProfile);
        player.Wait(0.5f);
        player.Back();
        player.Wait(0.5f);
        player.TapInRow(Friend, "invite");

        // Her name is now beside the seat, and no longer in the list for the second seat.
        player.WaitAndTap("raidCompanion2");
        player.Wait(1);
        Assert.Single(player.Texts, text => text == Friend);
        player.TapInRow(SecondHero, "invite");
        player.Picture("raid");

        // Now everything is chosen, so Enter starts the raid.
        player.Enters(StageIds.Raid, () => player.Press(Key.Enter));
    }

    /// <summary>Two companions fight beside the player's hero. The chosen card decides what the raid pays.</summary>
    [Fact]
    public void A_party_raid_pays_the_chosen_card_and_can_be_repeated_with_the_same_companions()
    {
        const string AccessoryCard = "card3";
        var player = StartInTown();
        int oldItemCount = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        EnterRaid(player, AccessoryCard);

        // Pause in the middle of the fight, and then win. Every member has contributed.
        player.Fight(() => player.Contributions.Sum() > 0.4f).Picture("raid_fight", afterSeconds: 0);
        player.Back();
        player.Picture("raid_pause");
        player.WaitAndTap("resume");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
        player.Win().Picture("raid_cards", afterSeconds: 2);
        Assert.All(player.Contributions, share => Assert.InRange(share, 0.01f, 0.9f));

        // Turn and close the reward cards, until the result is visible.
        while (!player.CanTap("againRaid"))
        {
            player.Back();
            player.Wait(1);
        }

        // The default button of the result repeats the raid with the same companions.
        player.Picture("raid_result");
        Assert.Equal("againRaid", DungeonScenarios.DefaultButtonOfResult());
        player.Enters(StageIds.Raid, () => player.Tap("againRaid")).Wait(1);
        Assert.Equal(Friend, player.Stage.GetBotChar(iIndex: 0)!.a_strNickName);

        // Lose this one.
        Player.KillHero(player.HeroInStage);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Picture("raid_death");
        player.Tap("giveUp");
        player.Picture("raid_failed");
        player.WaitAndTap("lobby");
        player.SettleInTown().AssertInSync();

        // Only the victory has paid.
        var reward = Assert.Single(player.Account.GetCharacterDB()!.a_vITEMs.Skip(oldItemCount));
        Assert.Equal(KQ_ItemGradeType.rare, reward.a_eGrade);
        Assert.True(reward.a_vItemData!.a_eEquipPartID >= KQ_EquipPart.amulet, "The reward is no accessory.");

        // The menu remembers the card and the companions, so Enter starts the raid at once.
        player.OpenRaids().Tap("partyRaid");
        player.Wait(0.5f);
        player.Enters(StageIds.Raid, () => player.Press(Key.Enter));
    }

    /// <summary>Players can let a copy of their second hero fight beside the first one.</summary>
    [Fact]
    public void A_party_raid_does_not_change_the_players_second_hero_who_fights_as_a_companion()
    {
        var player = StartInTown();
        var secondHero = player.Account.GetCharDB(1)!;
        string oldItems = DescribeItems(secondHero);
        int oldAttack = secondHero.GetSTAT(KQ_StatType.AP);

        EnterRaid(player);

        // The companion is a copy, which has skills of its own.
        var copy = player.Stage.GetBotChar(iIndex: 1)!.a_vCharacterDB!;
        Assert.DoesNotContain(copy.a_dicSKILLs.Values, secondHero.a_dicSKILLs.ContainsValue);

        // Lose the raid, and return to town.
        Player.KillHero(player.HeroInStage);
        player.WaitAndTap("giveUp");
        player.WaitAndTap("lobby");
        player.SettleInTown();
        Assert.Equal(oldItems, DescribeItems(secondHero));
        Assert.Equal(oldAttack, secondHero.GetSTAT(KQ_StatType.AP));

        static string DescribeItems(KQ_CharacterDB hero) =>
            string.Join(' ', hero.a_vITEMs.Select(item => item.ToJSON()));
    }

    /// <summary>
    /// Two companions, whom the game controls, fight beside the player's hero. To revive one of them costs odin.
    /// </summary>
    [Fact]
    public void A_companions_revival_with_a_lost_reply_is_granted_without_a_second_payment()
    {
        const int PriceOfRevival = 100;
        var player = StartInTown(hero => hero.SetAmount(odin, PriceOfRevival));
        EnterRaid(player);
        var companion = player.Stage.GetBotChar(iIndex: 1)!;
        Player.KillHero(companion);

        // The payment takes all odin, but neither the reply nor that to the automatic retry arrives.
        scenario.Faults.Fail(KQ_API.kq_bot_rivival, Fault.Lost, times: 2);
        player.WaitAndTap("revive");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");

        // On the second try, the game notices that it has missed something, and loads the account again.
        player.WaitAndTap("revive");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.WaitAndTap("revive");

        player.WaitFor(() => !companion.IsDie() && player.Account.a_lOdin == 0);
    }

    /// <summary>
    /// Two companions, whom the game controls, fight beside the player's hero. To revive one of them costs odin.
    /// </summary>
    [Fact]
    public void A_raid_is_not_lost_while_a_companions_revival_is_being_paid_for()
    {
        var player = StartInTown();
        EnterRaid(player);
        KQ_CharacterCtrl[] companions = [player.Stage.GetBotChar(iIndex: 0)!, player.Stage.GetBotChar(iIndex: 1)!];
        Array.ForEach(companions, Player.KillHero);

        // For now, the service refuses the payment, and the automatic retry too. Meanwhile the player's hero dies too,
        // which would end the raid.
        scenario.Faults.Fail(KQ_API.kq_bot_rivival, Fault.Refused, times: 2);
        player.WaitAndTap("revive");
        player.WaitForBox("text_key_error_connect");
        Player.KillHero(player.HeroInStage);
        player.WaitFor(() => player.Stage.a_vResultUI is { HasFailed: true }, frames: 1200);
        player.WaitLong(5);

        // The player tries to pay again, and this time the companion revives.
        player.TapButton("text_key_ui_popup_retry");

        player.WaitFor(() => Array.Exists(companions, companion => !companion.IsDie()));
        player.Wait(1);

        // The game has not reported a defeat to the service.
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_pve_stage_result));
    }

    [Fact]
    public void A_locked_raid_names_the_raid_that_unlocks_it()
    {
        var player = scenario.StartInTown(level: 24);
        player.OpenRaids().Tap("partyRaid");
        player.CloseHelp("raid.html").WaitAndTap("level1");

        // The player has selected the second raid ("level1"), without having cleared the first one.
        player.Tap("raidStart");

        player.WaitForText("Clear The Warlord's Den first.");
    }

    /// <summary>Residents are simulated players. Copies of their heroes can fight beside the player's hero.</summary>
    [Fact]
    public void Residents_can_be_found_by_name_and_fight_as_raid_companions()
    {
        // Residents who are no friends can also be invited. This is the level of one of them.
        const string Stranger = "Lv. 20";
        using var world = new Scenario(setup: new ServiceSetup { Timetable = true, Residents = true });
        string friend = "";
        var player = world.StartInTown("Ada", level: 24, prepare: (hero, _) => friend = BefriendResident(hero));
        player.OpenRaids().Tap("partyRaid");
        player.CloseHelp("raid.html").WaitAndTap("card0");

        // Search for the player's own name, for an unknown name, and for the friend. Strangers then disappear.
        player.WaitAndTap("raidCompanion1");
        player.WaitForText(friend);
        Search("Ada");
        player.Agree(player.Ask(() => Localization.Get("text_key_ui_cant_find_myname")));
        Search("Nobody");
        player.Agree(player.Ask(() => Localization.Get("text_key_ui_impossible_by_this_name")));
        Search(friend);
        player.Picture("raid_search");
        Assert.False(player.Shows(Stranger));
        player.TapInRow("Friend", "invite");

        // The second companion is a stranger.
        player.WaitAndTap("raidCompanion2");
        player.Wait(1);
        player.TapInRow(Stranger, "look");
        player.Picture("raid_helper", afterSeconds: 1);
        player.Back();
        player.Wait(0.5f);
        player.TapInRow(Stranger, "invite");

        player.Enters(StageIds.Raid, () => player.Press(Key.Enter)).Win().Picture("raid_won", afterSeconds: 0);

        // The friend has skills, wears a costume, and both companions have walked ahead of the hero to the boss.
        var companion = player.Stage.GetBotChar(iIndex: 0)!.a_vCharacterDB!;
        Assert.Contains(companion.GetActiveCharSLOTSKILLs()!, skill => skill != null);
        Assert.Contains(companion.a_vCOSTUMEITEMs, costume => costume.IsEquip(companion) == KQ_EquipType.currentslot);
        Assert.InRange(player.Contributions.Sum(), 0.97f, 1.001f);
        float heroPosition = player.HeroInStage.Owner.Position.Z;
        Assert.True(player.Stage.GetBotChar(iIndex: 0)!.Owner.Position.Z > heroPosition);
        Assert.True(player.Stage.GetBotChar(iIndex: 1)!.Owner.Position.Z > heroPosition);

        void Search(string name)
        {
            player.WaitAndTap("name");
            player.Type(name);
            player.Tap("search");
        }
    }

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
        player.OpenRaids().Tap("partyRaid");
        player.CloseHelp("raid.html").WaitAndTap(rewardCard);
        Invite("raidCompanion1", Friend);
        Invite("raidCompanion2", SecondHero);
        player.Enters(StageIds.Raid, () => player.Press(Key.Enter)).Wait(2);

        void Invite(string seat, string companion)
        {
            player.WaitAndTap(seat);
            player.WaitForText(companion);
            player.Wait(1);
            player.TapInRow(companion, "invite");
        }
    }
}
