namespace Orvane.Game.Tests;

public sealed class CardPickTests : GameClient
{
    private static readonly string[] Decoys = ["1 1000 0 1", "1 2500 0 1", "101 5 0 1", "103 7 0 1"];

    [Theory]
    [InlineData(0, 1)]
    [InlineData(4, 0)]
    public void Any_picked_card_shows_the_real_prize_and_the_window_stays_open_until_then(int place, int hit)
    {
        var view = Deal([.. Decoys, $"2 10 {hit} 0"]);
        Picture("dealt");
        Press(Key.Digit1);
        Assert.False(CanTap("close"));
        WaitFor(() => Shows("Pick a card."), frames: 200);
        Picture("spread");
        Assert.Equal(
            [-416, -208, 0, 208, 416],
            view.m_vCards.Select(card => MathF.Round(card.LocalPosition.X)).Order()
        );
        Assert.DoesNotContain(view.m_vFaces, face => face.Active);
        Back();
        int picked = Array.IndexOf(view.m_vCards, view.m_vCards.OrderBy(card => card.LocalPosition.X).ElementAt(place));

        if (place == 0)
            Tap(view.m_vCardCollider[picked].Owner);
        else
            Press(Key.Digit5);
        Press(Key.Digit3);
        WaitFor(() => CanTap("close"));
        Picture($"picked_{hit}");

        Assert.Equal("10", view.m_vIconCards[picked].m_vMaterialItemLabel!.PlainText);
        Assert.Equal(
            ["1,000", "10", "2,500", "5", "7"],
            view.m_vIconCards.Select(slot => slot.m_vMaterialItemLabel!.PlainText).Order()
        );
        Assert.Equal(hit == 1 ? [picked] : [], Enumerable.Range(0, 5).Where(card => view.m_vHitEffects![card]!.Active));
        Assert.All(view.m_vFaces, face =>
            Assert.True(UiCanvas.ToScreen(face).GetDeterminant() > 0, "A face is mirrored.")
        );
        Press(hit == 1 ? Key.Enter : Key.Escape);
        WaitFor(() => !view.Exists());
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(5, 0)]
    [InlineData(2, 1)]
    [InlineData(6, 1)]
    [InlineData(4, 2)]
    public void A_card_game_with_invalid_rows_can_still_be_closed(int decoys, int real)
    {
        var view = Deal([.. Enumerable.Repeat(Decoys[0], decoys), .. Enumerable.Repeat("2 10 0 0", real)]);
        Wait(4);

        Assert.Equal(real > 0, Shows("10"));
        Tap("close");
        WaitFor(() => !view.Exists());
    }

    private KQ_MiniGameReward Deal(string[] rows)
    {
        GoTo("dev_dialogs");
        return KQ_MiniGameReward.Open(JsonNode.Array(rows.Select(RowOf)), SHOW_ACTION_TYPE.MiniGame)!;

        static JsonNode RowOf(string values)
        {
            var row = JsonNode.Object();
            foreach (var (key, value) in ((string[])["ID", "Count", "HIT", "Fake"]).Zip(values.Split(' ')))
                KQ_JSONCtrl.SetData(row, key, value);
            return row;
        }
    }
}
