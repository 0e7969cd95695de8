namespace Orvane.Service;

/// <param name="IsJackpot">It is celebrated when it is turned over.</param>
public sealed record Card(KQ_ResourceType Type, int Count, bool IsJackpot = false);

/// <summary>
/// A reward that the game shows as one of five cards. Whichever the player picks is the one that has been paid.
/// </summary>
public static class CardPick
{
    public const int Cards = 5;

    /// <summary>
    /// Draws one of the five by its weight and pays it; what the account has no room for goes by mail.
    /// </summary>
    public static List<ReplyRow> Deal(Ledger ledger, IReadOnlyList<(Card Card, int Weight)> cards)
    {
        int draw = LocalRandom.Range(0, cards.Sum(one => one.Weight));
        int won = cards.TakeWhile(one => (draw -= one.Weight) >= 0).Count();
        var real = cards[won].Card;
        ledger.PayInFull(real.Type, real.Count, "text_key_mail_card_prize");
        return Rows(real, cards.Where((_, place) => place != won).Select(one => one.Card));
    }

    public static List<ReplyRow> Rows(Card real, IEnumerable<Card> decoys) =>
        [
            .. decoys
                .Prepend(real)
                .Select(
                    (card, place) =>
                        new ReplyRow
                        {
                            ["ID"] = card.Type,
                            ["Count"] = card.Count,
                            ["HIT"] = card.IsJackpot,
                            ["Fake"] = place > 0,
                        }
                ),
        ];
}
