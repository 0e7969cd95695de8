namespace Orvane.Game.Tests;

/// <summary>Tests how cards reveal new items. They arrive face down, and the player turns them.</summary>
public sealed class CardRevealTests : IDisposable
{
    private const long ItemOfHero = 7;

    private readonly GameClient game = new();

    public CardRevealTests()
    {
        game.GoTo("dev_cards");
        game.Step(2);
    }

    private static KQ_ShopResultItemCtrl? Window => KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL;

    private static List<RewardCard> Cards => Window!.Owner.FindAll<RewardCard>();

    public void Dispose() => game.Dispose();

    /// <summary>The buttons of the scene deal different rewards.</summary>
    [Theory]
    [InlineData("dealOne", 1)]
    [InlineData("dealThree", 3)]
    [InlineData("dealMany", 10)]
    public void Enter_first_reveals_all_items_and_then_closes_the_window(string dealButton, int items)
    {
        DealAndWait(dealButton);
        Assert.Equal(items, Cards.Count);
        Assert.DoesNotContain(Cards, card => card.IsTurned);

        RevealAll(dealButton);
        Assert.Equal(items, Cards.Count(card => card.m_vSlot.a_vItem != null));

        CloseWithEnter();
    }

    [Fact]
    public void A_halcon_is_revealed_like_an_item()
    {
        const string dealHalcon = "dealResource";
        // The card arrives face down.
        DealAndWait(dealHalcon);

        RevealAll(dealHalcon);

        // A halcon is a resource, so its card has no item.
        Assert.Null(Assert.Single(Cards).m_vSlot.a_vItem);
        Assert.True(game.Shows("Ice Halcon"));
        Assert.Empty(KQ_ShopMGR.a_inst.a_vRandResourceItem);

        CloseWithEnter();
    }

    [Fact]
    public void A_halcon_that_is_left_over_from_an_earlier_reward_does_not_appear_beside_items()
    {
        // The scene has such a halcon.
        DealAndWait("dealOne");

        RevealAll("dealOne");

        Assert.DoesNotContain("Ice Halcon", game.Texts);
        Assert.NotEmpty(KQ_ShopMGR.a_inst.a_vRandResourceItem);
    }

    [Fact]
    public void A_single_card_with_the_focus_does_not_keep_it_after_it_was_turned()
    {
        DealAndWait("dealOne");

        // These keys move the focus to the card.
        game.Press(Key.Tab);
        game.Press(Key.Up);

        // Otherwise the second press would turn the card again instead of closing the window.
        RevealAll("dealOne");
        CloseWithEnter();
    }

    [Fact]
    public void Closing_the_window_runs_its_callback_once()
    {
        List<int> closings = [];
        // This button opens the window with three new items.
        game.WaitAndTap("dealThree");
        Window!.a_vCloseEvents.Add(new Callback(closings, nameof(closings.Add), 1));

        // Escape does not close the window before the items are visible.
        game.Back();
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
        Assert.Empty(closings);

        RevealAll("dealThree");
        CloseWithEnter();
        Assert.Single(closings);
    }

    [Fact]
    public void Enter_reveals_all_cards_although_the_player_has_pressed_it_before_they_arrived()
    {
        game.WaitFor(() => game.CanTap("dealMany"));
        game.PressByKeys(game.Widget("dealMany"));

        // This press selects a card, because there is no button yet.
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));

        // Now the cards are there. This press turns all of them.
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/close"));
    }

    [Fact]
    public void A_card_whose_item_is_missing_stays_empty()
    {
        const int Missing = 404;

        // The first card is for an item that the hero does not have.
        var item = DealMail(Missing, ItemOfHero);

        game.Tap("card0/turner");
        game.Tap("card1/turner");
        game.Wait(1);

        Assert.True(Cards[0].IsOpen);
        Assert.Null(Cards[0].m_vSlot.a_vItem);
        Assert.True(Cards[1].IsOpen);
        Assert.Same(item, Cards[1].m_vSlot.a_vItem);
    }

    [Fact]
    public void After_the_first_card_was_turned_Escape_closes_the_window()
    {
        DealMail(ItemOfHero, ItemOfHero);
        game.Tap("card0/turner");
        game.Wait(1);
        Assert.False(Cards[1].IsOpen);

        // Escape closes the window although the second card is still face down.
        game.Back();

        game.WaitFor(() => Window == null, frames: 3);
    }

    private void DealAndWait(string button)
    {
        game.WaitAndTap(button);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
        game.Picture($"{button}_down");
    }

    private void RevealAll(string pictureName)
    {
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/close"));
        game.Picture(pictureName);
    }

    private void CloseWithEnter()
    {
        game.Press(Key.Enter);
        game.WaitFor(() => Window == null && game.Find("popup_shop_result") == null);
    }

    /// <summary>Deals items from the mail. The hero has only <see cref="ItemOfHero"/>, which is returned.</summary>
    private KQ_GearItem DealMail(params long[] items)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[0])!;
        item.a_lGUID = ItemOfHero;
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.AddITEM(item, true);
        KQ_MailMGR.a_inst.a_vResultItemGUID.AddRange(items);
        KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mail, SHOW_ACTION_TYPE.Pick, items.Length);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
        return item;
    }
}
