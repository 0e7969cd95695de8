using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class MysteryBoxScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_mystery_box_costs_a_key_or_else_Odin_and_a_lack_of_both_leads_to_the_shop()
    {
        var player = scenario.StartInTown(
            prepare: (_, ledger) => Scenario.Hold(ledger, (mysterybox_key, 1), (odin, 50))
        );
        Open(player, "with 1 key");
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL!.CanStart());
        player.Picture("shaking", afterSeconds: 0.3f);
        player.Back();
        Assert.False(player.CanTap("again") || player.CanTap("close"));
        player.Picture("fakes", afterSeconds: 1.3f);
        player.WaitFor(() => player.CanTap("close"), frames: 120);
        player.Picture("prize");
        Assert.Equal(0, player.Account.GetResources(mysterybox_key));

        player.Account.SetResources(mysterybox_key, 3);
        player.WaitFor(() => player.TextOf("keys") == "3" && player.TextOf("again/price") == "1", frames: 3);
        player.Account.SetResources(mysterybox_key, 0);
        player.WaitFor(() => !player.CanTap("again"), frames: 3);
        player.Tap("close");

        Open(player, "for 50 Odin");
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL!.CanStart() && player.CanTap("stage"));
        player.Tap("stage");
        Assert.True(player.Town.a_vMysteryBoxCTRL!.CanClose(), "A tap ends the show.");
        player.WaitFor(() => player.CanTap("again"), frames: 60);
        player.AssertInSync();

        // The player has no Odin left, but the client still shows 50. The service must refuse the purchase.
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Scenario.Hold(new Ledger(service, account, "test"), (odin, 0)));
        player.Account.SetResources(odin, 50);
        player.Tap("again");
        player.WaitForText("enough Odin");
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null && player.Find("topBar") != null);
        player.TapButton("text_key_ui_ok");
        Assert.True(player.SettleInShop().Shows("Daily gift"));
    }

    [Fact]
    public void After_the_last_key_Enter_closes_the_mystery_box_instead_of_paying_Odin()
    {
        var player = OpenWithTwoKeys();

        // Open the second box with the last key.
        player.PressByKeys(player.Widget("again"));
        player.WaitFor(() => player.CanTap("close"));

        player.Press(Key.Enter);
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null);
        Assert.Equal(5000, player.Account.a_lOdin);
    }

    [Fact]
    public void After_the_last_key_a_click_on_the_same_place_closes_the_mystery_box_instead_of_paying_Odin()
    {
        var player = OpenWithTwoKeys();
        var mouse = new Hand(player, "mouse", player.Widget("again").Get<Widget>()!.ScreenBounds.Centre);

        // Open the second box with the last key.
        mouse.Press();
        player.WaitFor(() => player.CanTap("close"));

        mouse.Press();
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null);
        Assert.Equal(5000, player.Account.a_lOdin);
    }

    [Fact]
    public void A_mystery_box_never_costs_more_than_the_price_shown()
    {
        var player = scenario.StartInTown(
            prepare: (_, ledger) => Scenario.Hold(ledger, (mysterybox_key, 0), (odin, 5000))
        );
        player.WaitAndTap("chest");
        player.WaitForText("for 50 Odin");
        int shown = KQ_MysteryBoxCtrl.m_iMysteryBoxOdinID;
        scenario.InService(service =>
        {
            var rows = (List<ShopRow>)service.Tables.Rows<ShopRow>();
            int box = rows.FindIndex(row => row.Id == shown);
            rows[box] = rows[box] with { Price = 40 * rows[box].Price };
        });
        player.Wait(0.3f);
        player.TapButton("text_key_ui_ok");
        player.WaitForText("just changed");
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL == null && player.Find("topBar") != null);
        player.Picture("price_risen");
        Assert.Equal(5000, player.Account.a_lOdin);
        player.TapButton("text_key_ui_ok");

        Open(player, "for 2,000 Odin");
        player.WaitFor(() => player.Account.a_lOdin == 3000);
    }

    [Fact]
    public void Repeated_Enter_presses_open_a_box_for_each_key_but_none_for_Odin()
    {
        var player = scenario.StartInTown(
            prepare: (_, ledger) => Scenario.Hold(ledger, (mysterybox_key, 3), (odin, 500))
        );
        Open(player, "with 1 key");
        player.RequireReactionTime();
        player.WaitFor(() => player.Town.a_vMysteryBoxCTRL!.CanStart());
        for (int press = 0; press < 60 && player.Find("popup_mystery_box") != null; press++)
        {
            player.Press(Key.Enter);
            player.Wait(0.25f);
        }

        Assert.Null(player.Find("popup_mystery_box"));
        Assert.Equal(3, scenario.Faults.CountOf(KQ_API.kq_mystery_reward));
    }

    [Fact]
    public void Gear_from_a_mystery_box_is_kept_even_if_the_box_closes_before_the_reply()
    {
        var player = scenario.StartInTown(prepare: (_, ledger) => Scenario.Hold(ledger, (mysterybox_key, 2)));
        int items = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        DrawOnlyGear();
        Open(player, "with 1 key");
        player.Town.a_vMysteryBoxCTRL!.CloseBOX();
        player.WaitFor(() => player.Account.GetResources(mysterybox_key) == 1);
        Assert.Equal(items + 1, player.Account.GetCharacterDB()!.a_vITEMs.Count);
        player.AssertInSync();

        player.SettleInTown();
        Open(player, "with 1 key");
        player.WaitFor(() => player.CanTap("close"));
        player.Picture("hit");
        Assert.NotNull(player.Find("stage/rays"));
        player.AssertInSync();
    }

    [Fact]
    public void A_key_given_by_a_stage_can_open_the_mystery_box_at_once()
    {
        var player = scenario.StartHero(level: 20, prepare: (hero, _) =>
            hero.Record.GetStageDB(20600)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting
        );
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
        player.TapButton("text_key_open_mystery_box");
        player.WaitFor(() => player.CanTap("close"));

        player.SettleInTown().AssertInSync();
        Assert.Equal(0, player.Account.GetResources(mysterybox_key));
    }

    /// <summary>Opens a box with the first key, and waits until the player can open another one.</summary>
    private Player OpenWithTwoKeys()
    {
        var player = scenario.StartInTown(
            prepare: (_, ledger) => Scenario.Hold(ledger, (mysterybox_key, 2), (odin, 5000))
        );
        Open(player, "with 1 key");
        player.WaitFor(() => player.CanTap("again"));
        return player;
    }

    private static void Open(Player player, string question)
    {
        player.WaitAndTap("chest");
        player.WaitForText(question);
        player.Wait(0.3f);
        player.TapButton("text_key_ui_ok");
    }

    private void DrawOnlyGear() =>
        scenario.InService(service =>
            ((List<Prize>)service.Tables.Rows<Prize>()).RemoveAll(prize => prize.Grade == null)
        );
}
