using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the mystery box in town. It costs a key, or 50 odin if the player has none. The box first shakes and shows
/// several things that it could contain. Then the prize appears, with a button to close the window and one for another
/// box ("again").
/// </summary>
public sealed class MysteryBoxScenarios : IDisposable
{
    private const int OldOdin = 5000;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_mystery_box_costs_a_key_and_offers_the_next_one_only_for_another_key()
    {
        var player = StartInTown((mysterybox_key, 1), (odin, 50));
        OpenBox(player, "with 1 key");
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL!.CanStart());
        player.Picture("shaking", afterSeconds: 0.3f);

        // Escape only skips the shaking. The player can't close the window before the prize has appeared.
        player.PressEscape();
        Assert.False(player.CanTap("again"));
        Assert.False(player.CanTap("close"));
        player.Picture("fakes", afterSeconds: 1.3f);
        player.WaitFor(() => player.CanTap("close"), frames: 120);
        player.Picture("prize");
        Assert.Equal(0, player.AmountOf(mysterybox_key));

        // The player gets more keys while the window is open. The button "again" offers the next box for one of them.
        player.Account.SetResources(mysterybox_key, 3);
        player.WaitFor(() => player.TextOf("keys") == "3" && player.TextOf("again/price") == "1", frames: 3);

        // Without a key, the button disappears, although the player has enough odin for another box.
        player.Account.SetResources(mysterybox_key, 0);
        player.WaitFor(() => !player.CanTap("again"), frames: 3);
    }

    [Fact]
    public void Without_a_key_a_box_costs_Odin_and_a_lack_of_both_leads_to_the_shop()
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                Scenario.SetAmounts(ledger, (mysterybox_key, 0), (odin, 50));
                hero.GiveWeapons(KQ_ItemGradeType.legend);
            }
        );
        OpenBox(player, "for 50 Odin");
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL!.CanStart() && player.CanTap("stage"));

        // A tap skips the animation and shows the prize at once.
        player.Tap("stage");
        Assert.True(player.Town.a_vMysteryBoxCTRL!.CanClose());
        player.WaitFor(() => player.CanTap("again"), frames: 60);
        Assert.Equal(0, player.AmountOf(odin));
        player.AssertSameDataAsService();

        // Let the game think that the box has contained a better weapon.
        var weapons = player.Account.GetCharacterDB()!.a_vITEMs.OfType<KQ_GearItem>();
        KQ_ShiftItemMGR.a_inst.AddShiftITEM(weapons.First(item => item.a_eGrade == KQ_ItemGradeType.legend));

        // With 0 odin, the game would not even ask the service for another box. Pretend that it still shows 50 odin, so
        // that it asks, and the service refuses.
        player.Account.SetResources(odin, 50);
        player.Tap("again");
        player.WaitForText("enough Odin");
        WaitUntilBoxIsClosed(player);

        // The game suggests this weapon first. Then the message leads to the shop, where the player can get odin.
        player.WaitAndTap("skip");
        player.TapButton("text_key_ui_ok");
        Assert.True(player.WaitForShop().Shows("Daily gift"));
    }

    [Fact]
    public void After_the_last_key_Enter_closes_the_mystery_box_instead_of_paying_Odin()
    {
        var player = OpenFirstOfTwoBoxes();

        // Open the second box with the last key.
        player.FocusAndPress(player.Widget("again"));
        player.WaitFor(() => player.CanTap("close"));

        // The next box would cost odin, so the same press closes the window.
        player.Press(Key.Enter);
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null);
        Assert.Equal(OldOdin, player.AmountOf(odin));
    }

    [Fact]
    public void After_the_last_key_a_click_on_the_same_place_closes_the_mystery_box_instead_of_paying_Odin()
    {
        var player = OpenFirstOfTwoBoxes();
        var mouse = new Hand(player, "mouse", player.Widget("again").Get<Widget>()!.ScreenBounds.Centre);

        mouse.Press();
        player.WaitFor(() => player.CanTap("close"));

        mouse.Press();
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null);
        Assert.Equal(OldOdin, player.AmountOf(odin));
    }

    [Fact]
    public void A_mystery_box_never_costs_more_than_the_price_shown()
    {
        const int NewPrice = 2000;
        var player = StartInTown((mysterybox_key, 0), (odin, OldOdin));
        player.WaitAndTap("chest");
        player.WaitForText("for 50 Odin");

        // The price rises just before the player agrees.
        SetPriceOfBox(NewPrice);
        player.Wait(0.3f);
        player.TapButton("text_key_ui_ok");

        // A message says that the price has changed, and the player pays nothing.
        player.WaitForText("just changed");
        WaitUntilBoxIsClosed(player);
        player.Picture("price_risen");
        Assert.Equal(OldOdin, player.AmountOf(odin));
        player.TapButton("text_key_ui_ok");

        // The next question names the new price.
        OpenBox(player, "for 2,000 Odin");
        player.WaitFor(() => player.AmountOf(odin) == OldOdin - NewPrice);
    }

    /// <summary>
    /// Enter opens the next box. If that would cost odin instead of a key, Enter closes the window. In town, the next
    /// press asks whether to open a box for odin, and the one after that answers "Cancel".
    /// </summary>
    [Fact]
    public void Repeated_Enter_presses_open_a_box_for_each_key_but_none_for_Odin()
    {
        const int Keys = 3;
        var player = StartInTown((mysterybox_key, Keys), (odin, OldOdin));
        player.RequireReactionTime();
        player.FocusAndPress(player.Widget("chest"));

        // The player presses Enter twice a second, and goes on after the last box.
        bool isAskedForOdin = false;
        for (int press = 0; press < 40; press++)
        {
            player.Wait(0.5f);
            isAskedForOdin |= player.Shows("for 50 Odin");
            player.Press(Key.Enter);
        }

        Assert.True(isAskedForOdin);
        int openedBoxes = scenario.Faults.CountOf(KQ_API.kq_mystery_reward);
        Assert.Equal(Keys, openedBoxes);
    }

    /// <summary>The service decides what is in the box, and gives it to the player at once.</summary>
    [Fact]
    public void Gear_from_a_mystery_box_is_kept_whether_or_not_the_player_waits_to_see_it()
    {
        var player = StartInTown((mysterybox_key, 2));
        int oldItemCount = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        RemoveAllPrizesExceptGear();

        // The player closes the window at once. They have paid one of two keys, and have a new item.
        OpenBox(player, "with 1 key");
        player.Town.a_vMysteryBoxCTRL!.CloseBOX();
        player.WaitFor(() => player.AmountOf(mysterybox_key) == 1);
        Assert.Equal(oldItemCount + 1, player.Account.GetCharacterDB()!.a_vITEMs.Count);
        player.AssertSameDataAsService();

        // At the next box, the player waits until the window shows the gear, with rays behind it.
        player.ArriveInTown();
        OpenBox(player, "with 1 key");
        player.WaitFor(() => player.CanTap("close"));
        player.Picture("hit");
        Assert.NotNull(player.Find("stage/rays"));
        player.AssertSameDataAsService();
    }

    /// <summary>The first victory in some stages brings a key as an extra reward.</summary>
    [Fact]
    public void A_key_given_by_a_stage_can_open_the_mystery_box_at_once()
    {
        const int StageWithKey = 11200;

        // The player has just won for the first time in such a stage, and has not got the key yet.
        var player = scenario.StartHero(level: 20, prepare: (hero, _) =>
            hero.Record.GetStageDB(StageWithKey)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting
        );

        // Close the advertisements. Then the game gives the key to the player, and offers to use it.
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
        player.TapButton("text_key_open_mystery_box");
        player.WaitFor(() => player.CanTap("close"));

        // The player has used the key.
        player.ArriveInTown().AssertSameDataAsService();
        Assert.Equal(0, player.AmountOf(mysterybox_key));
    }

    private Player StartInTown(params (KQ_ResourceType Type, long Amount)[] wealth) =>
        scenario.StartInTown(prepare: (_, ledger) => Scenario.SetAmounts(ledger, wealth));

    /// <summary>Opens a box with the first of two keys, and waits until the player can open another one.</summary>
    private Player OpenFirstOfTwoBoxes()
    {
        var player = StartInTown((mysterybox_key, 2), (odin, OldOdin));
        OpenBox(player, "with 1 key");
        player.WaitFor(() => player.CanTap("again"));
        return player;
    }

    /// <param name="price">The question that the player confirms contains these words.</param>
    private static void OpenBox(Player player, string price)
    {
        player.WaitAndTap("chest");
        player.WaitForText(price);
        player.Wait(0.3f);
        player.TapButton("text_key_ui_ok");
    }

    private static void WaitUntilBoxIsClosed(Player player) =>
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null && player.Find("topBar") != null);

    /// <summary>Changes what a box costs without a key, in odin.</summary>
    private void SetPriceOfBox(int price)
    {
        int box = KQ_MysteryBoxCtrl.m_iMysteryBoxOdinID;
        scenario.InService(service =>
        {
            var rows = (List<ShopRow>)service.Tables.Rows<ShopRow>();
            int index = rows.FindIndex(row => row.Id == box);
            rows[index] = rows[index] with { Price = price };
        });
    }

    private void RemoveAllPrizesExceptGear() =>
        scenario.InService(service =>
        {
            var prizes = (List<Prize>)service.Tables.Rows<Prize>();
            prizes.RemoveAll(prize => prize.Grade == null);
        });
}
