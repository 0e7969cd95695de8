using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>The bands of the free fight, what its grades pay, and the box that melee points open.</summary>
public static class MeleeRewards
{
    // A client has left its room by the time it claims, and the service may have been restarted.
    [Migration("melee_award")]
    internal const string Tables = """
        CREATE TABLE melee_award (character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE, grade INTEGER NOT NULL)
        """;

    private const string MailHeading = "text_key_mail_melee_reward";

    private static KQ_GlobalChartMGR Charts => KQ_GlobalChartMGR.a_inst;

    /// <summary>The free fights stand in the stage table in the order of their bands.</summary>
    public static int StageOf(Hero hero) =>
        Charts
            .GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage.a_eType == KQ_StageType.freefight)
            .ElementAt(BandOf(hero).Index)
            .a_iID;

    /// <summary>For the arena's menu.</summary>
    public static ReplyRow RowOf(Hero hero) =>
        new()
        {
            ["Min"] = BandOf(hero).Band.a_eMinLeague,
            ["Max"] = BandOf(hero).Band.a_eMaxLeague,
            ["Stage"] = StageOf(hero),
            ["MeleePoint"] = MercenaryRecord.Of(hero).MeleePoints,
        };

    /// <summary>Keeps the grade of a round's points until it is claimed.</summary>
    public static void Award(Hero hero, int points)
    {
        if (KQ_MeleeGradeData.GetCurrentMeleeGradeData(BandOf(hero).Band.a_eMaxLeague, points) is { } grade)
        {
            hero.Service.Db.Execute(
                $"INSERT OR REPLACE INTO melee_award (character, grade) VALUES ({hero.Serial}, {grade.a_iID})"
            );
        }
    }

    /// <summary>What the client says of its grade is not asked.</summary>
    [Answers(KQ_API.kq_melee_reward)]
    internal static Reply Claim(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var ledger = call.LedgerOf(hero.Account);
        if (TakeAward(hero) is { } grade)
            ledger.PayInFull(grade.a_eRewardType01, grade.a_iRewardValue01, MailHeading);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["Melee Point"] = MercenaryRecord.Of(hero).MeleePoints });
    }

    [Answers(KQ_API.kq_melee_point_reward)]
    internal static Reply OpenBox(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var (record, ledger) = (MercenaryRecord.Of(hero), call.LedgerOf(hero.Account));
        record.MeleePoints -= (int)KQ_FormulaData.GetRewardMeleeBoxPoint();
        Refusal.ThrowUnless(record.MeleePoints >= 0);
        record.Save();
        var cards = CardPick.Deal(
            ledger,
            [
                (new Card(odin, 150, IsJackpot: true), 1),
                (new Card(odin, 40), 5),
                (new Card(gold, 60_000), 5),
                (new Card(Prize.DrawHalcon(), 60), 5),
                (new Card(free_fight_buff_ticket, 10), 4),
            ]
        );
        return new Reply()
            .AddTable(new ReplyRow { ["Melee Point"] = record.MeleePoints })
            .AddTable(ledger.ChangedResources)
            .AddTable(cards);
    }

    /// <summary>At either phase, since a jump of the clock may pass over the first.</summary>
    [EventListener]
    internal static void MailUnclaimed(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name != FieldHours.FreeFightName)
            return;
        foreach (
            long serial in began.Service.Db.Query($"SELECT character FROM melee_award", row => row.Long("character"))
        )
        {
            if (Hero.FindById(began.Service, serial) is { } hero && TakeAward(hero) is { a_iRewardValue01: > 0 } grade)
            {
                new Ledger(began.Service, hero.Account, "free fight").SendAndNotify(
                    new Mail(MailHeading, grade.a_eRewardType01, grade.a_iRewardValue01)
                );
            }
        }
    }

    [ServiceCommand("gives a player's hero melee points")]
    public static string Melee(LocalService service, Account nickname, int points)
    {
        if (Hero.FindCurrent(service, nickname.Serial) is not { } hero)
            return "That player has no hero.";
        AddPoints(hero, Math.Max(0, points));
        return ServiceCommands.Done;
    }

    private static (int Index, KQ_MeleeLeague Band) BandOf(Hero hero)
    {
        var league = ArenaStandings.Of(hero.Service.Db, hero).League;
        return Charts
            .GetRows<KQ_MeleeLeague>(KQ_ChartType.MeleeLeague)
            .Index()
            .Last(one => one.Item.a_eMinLeague <= league);
    }

    /// <summary>
    /// Credits the points of the waiting grade, which no mail can hold. Its resource is the caller's to pay.
    /// </summary>
    private static KQ_MeleeGradeData? TakeAward(Hero hero)
    {
        int id = hero.Service.Db.QueryScalar<int>($"SELECT grade FROM melee_award WHERE character = {hero.Serial}");
        hero.Service.Db.Execute($"DELETE FROM melee_award WHERE character = {hero.Serial}");
        if (Charts.GetData<KQ_MeleeGradeData>(KQ_ChartType.MeleeGrade, id) is not { } grade)
            return null;

        AddPoints(hero, grade.a_iRewardMellePoint);
        if (grade.a_iRewardArenaPoint > 0)
            ArenaStandings.AddPoints(hero, grade.a_iRewardArenaPoint);
        return grade;
    }

    private static void AddPoints(Hero hero, int points)
    {
        var record = MercenaryRecord.Of(hero);
        record.MeleePoints += points;
        record.Save();
    }
}
