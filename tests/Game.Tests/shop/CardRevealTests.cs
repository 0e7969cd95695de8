namespace Orvane.Game.Tests;

/// <summary>Tests how cards reveal new items. They arrive face down, and the player turns them.</summary>
public sealed class CardRevealTests : IDisposable
{
    private readonly GameClient game = new();

    /// <summary>The button that has dealt the cards. Pictures are named after it.</summary>
    private string reward = "";

    public CardRevealTests()
    {
        game.GoTo("dev_cards");
        game.Step(2);
    }

    private static KQ_ShopResultItemCtrl? Window => KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL;

    private static List<RewardCard> Cards => Window!.Owner.FindAll<RewardCard>();

    private static List<KQ_ItemBase> RevealedItems =>
        [.. Cards.Select(card => card.m_vSlot.a_vItem).OfType<KQ_ItemBase>()];

    public void Dispose() => game.Dispose();

    /// <summary>New items arrive on cards that are face down. There are at most ten cards.</summary>
    [Theory]
    [InlineData("dealOne", 1)]
    [InlineData("dealThree", 3)]
    [InlineData("dealMany", 10)]
    public void Enter_first_reveals_all_items_and_then_closes_the_window(string dealButton, int expectedCards)
    {
        DealAndWait(dealButton);
        Assert.Equal(expectedCards, Cards.Count);
        Assert.DoesNotContain(Cards, card => card.IsTurned);

        RevealAllWithEnter();
        Assert.Equal(expectedCards, RevealedItems.Count);

        CloseWithEnter();
    }

    [Fact]
    public void The_window_says_how_many_items_have_no_card()
    {
        // This button deals fourteen items, but there are only ten cards.
        DealAndWait("dealMany");

        Assert.True(game.Shows("and 4 more"));
    }

    /// <summary>A halcon is a resource and not an item, but it also arrives on a card.</summary>
    [Fact]
    public void A_halcon_is_revealed_like_an_item()
    {
        // This button deals an ice halcon.
        DealAndWait("dealResource");

        RevealAllWithEnter();

        Assert.Single(Cards);
        Assert.Empty(RevealedItems);
        Assert.True(game.Shows("Ice Halcon"));

        // The game forgets the halcon, so that the next reward does not show it again.
        Assert.Empty(KQ_ShopMGR.a_inst.a_vRandResourceItem);

        CloseWithEnter();
    }

    [Fact]
    public void A_halcon_that_is_left_over_from_an_earlier_reward_does_not_appear_beside_items()
    {
        // This button deals an item while the game still has a halcon.
        DealAndWait("dealOne");

        RevealAllWithEnter();

        var leftOverHalcons = KQ_ShopMGR.a_inst.a_vRandResourceItem;
        Assert.NotEmpty(leftOverHalcons);
        Assert.DoesNotContain("Ice Halcon", game.Texts);
    }

    [Fact]
    public void Enter_closes_the_window_even_if_a_single_card_had_the_focus()
    {
        DealAndWait("dealOne");

        // Move the focus to the card.
        game.Press(Key.Tab);
        game.Press(Key.Up);

        // The first Enter turns the card. If the card kept the focus, the second Enter would not close the window.
        RevealAllWithEnter();
        CloseWithEnter();
    }

    [Fact]
    public void Closing_the_window_runs_its_callback_once()
    {
        List<int> closings = [];
        DealAndWait("dealThree");
        Window!.a_vCloseEvents.Add(new Callback(closings, nameof(closings.Add), 1));

        RevealAllWithEnter();
        Assert.Empty(closings);

        CloseWithEnter();
        Assert.Single(closings);
    }

    [Fact]
    public void Enter_reveals_all_cards_even_if_it_was_already_pressed_before_they_arrived()
    {
        game.WaitFor(() => game.CanTap("dealMany"));
        game.FocusAndPress(game.Widget("dealMany"));

        // The cards are still flying in. The button that turns them is not there yet, so this press selects a card.
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));

        // Now the button is there. It must get this press, and not the selected card.
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/close"));
    }

    [Fact]
    public void A_card_stays_empty_if_its_item_is_not_in_the_bag()
    {
        const int missing = 404;
        const int owned = 7;
        var item = GiveItem(owned);

        // The player has got both items from a mail, so there are two cards.
        DealMail(missing, owned);

        game.Tap("card0/turner");
        game.Tap("card1/turner");
        game.Wait(1);

        Assert.True(Cards[0].IsOpen);
        Assert.Null(Cards[0].m_vSlot.a_vItem);
        Assert.True(Cards[1].IsOpen);
        Assert.Same(item, Cards[1].m_vSlot.a_vItem);
    }

    [Fact]
    public void Escape_does_nothing_while_the_cards_fly_in_and_closes_the_window_after_one_was_turned()
    {
        // The cards are still flying in, so the window stays open.
        game.WaitAndTap("dealThree");
        game.PressEscape();
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));

        game.Tap("card0/turner");
        game.Wait(1);
        Assert.False(Cards[1].IsOpen);

        // Now Escape closes the window, although the second card is still face down.
        game.PressEscape();
        game.WaitFor(() => Window == null, frames: 3);
    }

    /// <summary>Taps a button that deals a reward, and waits until its cards have arrived.</summary>
    private void DealAndWait(string button)
    {
        reward = button;
        game.WaitAndTap(button);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
        game.Picture($"{reward}_down");
    }

    private void RevealAllWithEnter()
    {
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/close"));
        game.Picture(reward);
    }

    private void CloseWithEnter()
    {
        game.Press(Key.Enter);
        game.WaitFor(() => Window == null && game.Find("popup_shop_result") == null);
    }

    private static KQ_GearItem GiveItem(long id)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[0])!;
        item.a_lGUID = id;
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.AddITEM(item, bNew: true);
        return item;
    }

    /// <summary>Deals items that the hero has got from a mail.</summary>
    private void DealMail(params long[] items)
    {
        KQ_MailMGR.a_inst.a_vResultItemGUID.AddRange(items);
        KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mail, SHOW_ACTION_TYPE.Pick, items.Length);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
    }
}
