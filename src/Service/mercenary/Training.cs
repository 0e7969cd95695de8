namespace Orvane.Service;

/// <summary>One of the five prizes of the training. A fire halcon stands for any of the five.</summary>
[ServiceTable("training_card")]
public sealed record TrainingCard(int Id, KQ_ResourceType Resource, int Count, int Weight, bool Hit);

/// <summary>
/// The training game is played by the client; the service keeps its score within reason and pays its clears.
/// </summary>
internal static class Training
{
    private const int MostScoreASecond = 2000;

    // The game measures its own time, and the service counts whole seconds.
    private const double Slack = 5;
    private const int FullClearsADay = 5;
    private const int TargetNotReached = -1;

    private static readonly Card Consolation = new(KQ_ResourceType.gold, 200);

    [Answers(KQ_API.kq_save_mini_game)]
    public static Reply Save(WebCall call)
    {
        var record = Take(Hero.GetForUpdate(call), call.Int("iScore"), call.Float("fPlayTime"));
        record.Save();
        return new Reply().AddTable(RowOf(record));
    }

    [Answers(KQ_API.kq_mini_game_clear)]
    public static Reply Clear(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var record = Take(hero, call.Int("iScore"), call.Float("fTime"));
        var played = KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(
            KQ_ChartType.MiniGame,
            call.Int("iMercenaryGrade")
        );
        Refusal.ThrowUnless(record.Score >= played?.a_iClearScore, TargetNotReached);

        int grade = Math.Min(played!.a_iID, KQ_MiniGameData.GradeAfter(record.Clears)?.a_iID ?? 1);
        var ledger = call.LedgerOf(hero.Account);
        var cards = CardPick.Deal(
            ledger,
            record.ClearsToday < FullClearsADay
                ? [.. call.Service.Tables.Rows<TrainingCard>().Select(row => (CardOf(row, grade), row.Weight))]
                : [.. Enumerable.Repeat((Consolation, 1), CardPick.Cards)]
        );
        (record.Score, record.PlayTime, record.Clears, record.ClearsToday) = (
            0,
            0,
            record.Clears + 1,
            record.ClearsToday + 1
        );
        record.Save();
        return new Reply().AddTable(RowOf(record)).AddTable(ledger.ChangedResources).AddTable(cards);
    }

    private static MercenaryRecord Take(Hero hero, int score, float seconds)
    {
        var record = MercenaryRecord.Of(hero);
        var since = record.Trained
            ?? hero.Service.Db.QueryScalar<DateTime>($"SELECT last_login FROM account WHERE serial = {hero.Account}");
        double passed = Math.Abs((hero.Service.Now - since).TotalSeconds) + Slack;
        seconds = (float)Math.Clamp(seconds, 0, record.PlayTime + passed);
        record.Trained = hero.Service.Now;
        double most = record.Score + MostScoreASecond * Math.Max(0.0, seconds - record.PlayTime);
        (record.Score, record.PlayTime) = ((int)Math.Clamp(score, 0, most), seconds);
        return record;
    }

    private static Card CardOf(TrainingCard row, int grade) =>
        new(
            row.Resource == KQ_ResourceType.fire_halcon ? Prize.DrawHalcon() : row.Resource,
            row.Count * grade,
            row.Hit
        );

    private static ReplyRow RowOf(MercenaryRecord record) =>
        new() { ["Score"] = record.Score, ["Play Time"] = record.PlayTime };
}
