namespace Orvane.Game.Tests;

public sealed class CardRevealTests : IDisposable
{
    private readonly GameClient game = new();

    public CardRevealTests()
    {
        game.GoTo("dev_cards");
        game.Step(2);
    }

    private static KQ_ShopResultItemCtrl? Reveal => KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL;

    private static List<RewardCard> Cards => Reveal!.Owner.FindAll<RewardCard>();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("dealOne", 1, 1)]
    [InlineData("dealThree", 3, 3)]
    [InlineData("dealMany", 10, 10)]
    [InlineData("dealResource", 1, 0)]
    public void Reward_cards_arrive_face_down_and_Enter_first_reveals_them_and_then_closes(
        string button,
        int cards,
        int items
    )
    {
        var closings = new List<int>();
        game.WaitAndTap(button);
        Reveal!.a_vCloseEvents.Add(new Callback(closings, nameof(closings.Add), 1));
        game.Back();
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
        game.Picture(button + "_down");
        Assert.Equal((cards, 0), (Cards.Count, Cards.Count(card => card.IsTurned)));

        // A single card can be selected directly, and must not keep the focus once it is open.
        if (cards == 1)
        {
            game.Press(Key.Tab);
            game.Press(Key.Up);
        }

        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/close"));
        game.Picture(button);

        // A resource that is left over from an earlier reward is shown only if the new reward has no items.
        Assert.Equal(items, Cards.Count(card => card.m_vSlot.a_vItem != null));
        Assert.Equal(
            (items == 0, items == 0),
            (game.Shows("Ice Halcon"), KQ_ShopMGR.a_inst.a_vRandResourceItem.Count == 0)
        );

        game.Press(Key.Enter);
        game.WaitFor(() => Reveal == null && game.Find("popup_shop_result") == null);
        Assert.Single(closings);
    }

    /// <summary>An early press selects a card, because there is no button yet.</summary>
    [Fact]
    public void Enter_reveals_all_cards_although_the_player_has_pressed_it_before_they_arrived()
    {
        game.WaitFor(() => game.CanTap("dealMany"));
        game.PressByKeys(game.Widget("dealMany"));
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));
        game.Press(Key.Enter);
        game.WaitFor(() => game.CanTap("popup_shop_result/close"));
    }

    [Fact]
    public void A_missing_item_leaves_only_its_card_empty_and_Escape_closes_after_the_first_reveal()
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[0])!;
        item.a_lGUID = 7;
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!.AddITEM(item, true);
        KQ_MailMGR.a_inst.a_vResultItemGUID.AddRange([404, 7, 7]);
        KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mail, SHOW_ACTION_TYPE.Pick, 3);
        game.WaitFor(() => game.CanTap("popup_shop_result/open"));

        game.Tap("card0/turner");
        game.Tap("card1/turner");
        game.Wait(1);

        Assert.Equal(
            [(true, null), (true, item), (false, null)],
            Cards.Select(card => (card.IsOpen, card.m_vSlot.a_vItem))
        );
        game.Back();
        game.WaitFor(() => Reveal == null, frames: 3);
    }
}
