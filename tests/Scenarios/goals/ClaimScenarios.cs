using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that players who claim several rewards need one press for each, with every input device and at any speed.
/// </summary>
public sealed class ClaimScenarios : IDisposable
{
    private const float Calm = 1.2f;
    private const float Quick = 0.4f;
    private const int Sword = 2110100;
    private const int TenCards = 1006;

    private static readonly int[] Achievements = [2001, 2011, 2021, 2041, 2051, 2061, 2071, 2091, 2101, 2111];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Better_gear_is_suggested_only_after_its_reward_cards_have_been_shown()
    {
        var player = scenario.StartInTown(level: 30, prepare: (hero, ledger) =>
        {
            Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
            ledger.SendMail(new Mail("text_key_mail_gift", gold, 100));
            ledger.SendMail(Mail.WithItem(Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend)));
        });
        player.Tap("mail");
        player.WaitAndTap("collect");
        player.WaitFor(() => KQ_MailMGR.a_inst.a_vMail.Count == 1);
        player.WaitAndTap("goods");
        player.WaitAndTap("collect");
        player.WaitFor(() => player.Town.a_vShopResultCTRL.Exists());
        player.Wait(3);
        Assert.False(KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists());

        player.Back();
        player.Wait(2);
        player.Back();
        player.WaitFor(() => player.CanTap("wear"));
        player.Tap("skip");
        player.Wait(3);
        Assert.False(KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists());
    }

    /// <summary>Checks that the player may claim the rewards of the list in any order.</summary>
    [Theory]
    [InlineData("mouse", "loop", 0)]
    [InlineData("touch", "loop", 2)]
    [InlineData("mouse", "daily", 2)]
    [InlineData("touch", "daily", 1)]
    [InlineData("Enter", "loop", 1)]
    [InlineData("PadSouth", "daily", 2)]
    public void Repeated_presses_while_claiming_rewards_keep_the_mission_list_open(string way, string tab, int first)
    {
        const int Done = 3;
        scenario.Meets = Meets.Achievements;
        int[] ids = tab == "loop" ? Achievements : [102, 103, 104, 105, 106, 107];
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Array.ForEach(ids, id =>
                Missions.Store(
                    hero.Service.Db,
                    hero.Account,
                    new(id, id, id < ids[Done], false, hero.Service.Now.Date.Ticks, 0)
                )
            )
        );
        player.Ask(() => player.Town).OpenMissionPopup();
        player.WaitAndTap($"{tab}Tab");
        player.WaitFor(() => Claims().Count == Done);
        player.Wait(Calm);
        player.RequireReactionTime();
        for (int left = Done; left > 0; left = Claims().Count)
        {
            var claim = Claims()[Math.Min(first, left - 1)];
            var hand = new Hand(player, way, claim.Get<Widget>()!.ScreenBounds.Centre);
            if (!hand.IsPointer)
                player.FocusedControl = claim;
            hand.PressRepeatedly(1, 3);
            hand.PressRepeatedly(8, 3);
            Assert.True(Claims().Count < left && player.Town.a_vMissionCTRL.Exists());
        }

        player.Picture($"{tab} claimed", afterSeconds: 0);
        new Hand(player, "mouse", player.Widget("go").Get<Widget>()!.ScreenBounds.Centre).Press();
        player.WaitFor(
            () => !player.Ask(() => player.Town.a_vMissionCTRL.Exists()) || KQ_ResMGR.a_inst.a_bIsSwitching,
            frames: 30
        );

        List<SceneObject> Claims() =>
            [
                .. player
                    .Ask(() => player.Town)
                    .a_vMissionCTRL!.Owner.FindAll<Button>()
                    .Select(button => button.Owner)
                    .Where(button => button.Name == "claim")
                    .OrderByDescending(button => button.Get<Widget>()!.ScreenBounds.Y),
            ];
    }

    [Theory]
    [InlineData("mouse", Quick)]
    [InlineData("touch", Quick)]
    [InlineData("mouse", Calm)]
    [InlineData("Enter", Quick)]
    [InlineData("PadSouth", Quick)]
    [InlineData("Enter", Calm)]
    public void Drawing_gear_three_times_takes_one_press_per_button(string way, float pace)
    {
        var player = ComeToDraw();
        for (int draw = 0; draw < 3; draw++)
        {
            long had = player.Account.a_lOdin;
            player.Wait(pace);
            Press(player.Card(TenCards), () => player.CanTap("confirm"));
            Press(player.Widget("confirm"), () => player.CanTap("open"));
            Press(player.Widget("open"), () => player.CanTap("close"));
            Press(player.Widget("close"), () => !player.CanTap("close"));
            Assert.Equal(had - 900, player.Account.a_lOdin);
            player.Wait(0.5f);
            while (player.CanTap("skip"))
            {
                Press(player.Widget("skip"), () => true);
                player.Wait(0.5f);
            }
        }

        void Press(SceneObject button, Func<bool> leadsOn)
        {
            var hand = new Hand(player, way, button.Get<Widget>()!.ScreenBounds.Centre);
            hand.Press();
            player.WaitFor(leadsOn);
            player.Wait(pace);
        }
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void Claiming_ten_missions_and_ten_mails_takes_twenty_presses(string way)
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: (hero, ledger) =>
        {
            Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
            for (int count = 0; count < 10; count++)
                ledger.SendMail(new Mail("text_key_mail_gift", gold, 100 + count));
            foreach (int id in Achievements)
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, false, 0, 1));
        });
        player.Ask(() => player.Town).OpenMissionPopup();
        player.WaitAndTap("loopTab");
        ClaimAll("claim", startsAtTop: true, () => player.Missions.Missions.Count(mission => mission.a_bRewarded));
        player.Back();
        player.Wait(Calm);
        player.Tap("mail");

        // After the last mail, the focus goes back to those above.
        ClaimAll("collect", startsAtTop: false, () => 10 - KQ_MailMGR.a_inst.a_vMail.Count);

        void ClaimAll(string button, bool startsAtTop, Func<int> countClaims)
        {
            player.WaitFor(() => player.CanTap(button));
            player.Wait(Calm);
            player.RequireReactionTime();
            int before = player.Ask(countClaims);

            var lastVisible = player.Widget(button);
            var buttons = lastVisible.FindAbove<ListView>()!.Owner.FindAll<Button>();
            var first = buttons.First(one => one.Owner.Name == button).Owner;
            player.FocusedControl = startsAtTop ? first : lastVisible;
            List<int> claimed = [];
            for (int press = 0; press < 10; press++)
            {
                new Hand(player, way, player.Find(button)?.Get<Widget>()!.ScreenBounds.Centre ?? default).Press();
                player.Wait(press < 5 ? Calm : Quick);
                claimed.Add(player.Ask(countClaims) - before);
                if (press == 4)
                    player.Picture($"{button} by {way}", afterSeconds: 0);
            }

            Assert.Equal(Enumerable.Range(1, 10), claimed);
            player.Feed.ReactionSeconds = 0;
        }
    }

    [Fact]
    public void Repeated_Enter_presses_claim_the_rewards_of_all_tabs()
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Array.ForEach([102, 103, 2001, 2011], id =>
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, false, hero.Service.Now.Date.Ticks, 1))
            )
        );
        player.Press(Key.L);
        player.Wait(Calm);
        player.PressByKeys(player.Widget("missions"));
        player.Wait(Calm);

        // Two daily missions, the tab of the achievements, and two achievements.
        for (int press = 0; press < 5; press++)
        {
            player.Press(Key.Enter);
            player.Wait(Calm);
        }

        Assert.Equal(4, player.Missions.Missions.Count(mission => mission.a_bRewarded));
    }

    [Fact]
    public void Three_complete_challenges_are_claimed_with_three_presses()
    {
        int[] challenges = [20001, 20002, 20003];
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Array.ForEach(challenges, id =>
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, false, hero.Service.Now.Date.Ticks, 0))
            )
        );
        player.Ask(() => player.Town).OpenChallengeMissionPopup();
        player.WaitFor(() => player.CanTap("claim"));
        player.FocusedControl = player.Widget("claim");
        foreach (int _ in challenges)
        {
            player.Press(Key.PadSouth);
            player.Wait(Calm);
        }

        Assert.Equal(3, player.Missions.Missions.Count(mission => mission.a_bRewarded));
    }

    [Fact]
    public void After_the_cards_of_a_reward_the_focus_is_on_the_next_reward()
    {
        const int GearFound = 2031;
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            foreach (int id in (int[])[GearFound, 2001])
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, false, 0, 1));
        });
        player.Ask(() => player.Town).OpenMissionPopup();
        player.WaitAndTap("loopTab");
        player.WaitFor(() => player.CanTap("claim"));
        player.FocusedControl = player
            .Town.a_vMissionCTRL!.Owner.FindAll<KQ_MissionCtrl>()
            .Single(row => row.a_vMission!.a_vMissionData.a_iID == GearFound)
            .m_vReceiveBTN!;
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("popup_shop_result/open"));
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("popup_shop_result/close"));
        player.Press(Key.Enter);
        player.WaitFor(() => player.FocusedControl?.Name == "claim");
    }

    private Player ComeToDraw()
    {
        var player = scenario.StartInShop((odin, 3000));
        player.TapShopTab("gear");
        player.Wait(Calm);
        player.RequireReactionTime();
        player.FocusedControl = player.Card(TenCards);
        return player;
    }
}
