namespace Orvane.Service;

/// <summary>
/// The lessons that a player has finished, of which the game offers none again. What a lesson lets him try is free
/// until then, however often it was broken off.
/// </summary>
public static class TutorialProgress
{
    [Migration("tutorial_form")]
    internal const string Tables = """
        CREATE TABLE tutorial_form (
            account INTEGER NOT NULL REFERENCES account,
            form TEXT NOT NULL,
            PRIMARY KEY (account, form))
        """;

    // Whoever had his free form before this was remembered has most likely finished it.
    [Migration("tutorial_form.finished", After = "tutorial_form")]
    internal const string Finished = "ALTER TABLE tutorial_form ADD COLUMN finished INTEGER NOT NULL DEFAULT 1";

    public const string Stage = "stage",
        Daily = "daily",
        Arena = "arena";

    /// <summary>Whether the call asks for its tutorial form and the player has not finished it yet.</summary>
    public static bool IsFree(WebCall call, Hero hero, string form)
    {
        if (call.Byte("btTutorial") == 0)
            return false;

        call.Db.Execute(
            $"INSERT OR IGNORE INTO tutorial_form (account, form, finished) VALUES ({hero.Account}, {form}, 0)"
        );
        return call.Db.QueryScalar<int>(
                $"SELECT finished FROM tutorial_form WHERE account = {hero.Account} AND form = {form}"
            ) == 0;
    }

    /// <summary>For who knows without having had it.</summary>
    public static void Skip(Hero hero, KQ_TutorialTYPE lesson) =>
        hero.Service.Db.Execute(
            $"INSERT OR REPLACE INTO tutorial_form (account, form, finished) VALUES ({hero.Account}, {FormOf(lesson)}, 1)"
        );

    /// <summary>Does nothing for a player who has not begun it.</summary>
    public static void Finish(Database db, long account, string form) =>
        db.Execute($"UPDATE tutorial_form SET finished = 1 WHERE account = {account} AND form = {form}");

    /// <summary>A bit for each <see cref="KQ_TutorialTYPE"/> that has been finished.</summary>
    public static int Learned(Database db, long account) =>
        db.QueryColumn<string>($"SELECT form FROM tutorial_form WHERE account = {account} AND finished")
            .Sum(form => 1 << (int)LessonOf(form));

    [Answers("kq_lesson_learned")]
    internal static Reply Learn(WebCall call)
    {
        var (account, lesson) = (Account.GetForUpdate(call).Serial, (KQ_TutorialTYPE)call.Byte("btType"));
        Refusal.ThrowUnless(KQ_AccountCtrl.EndsWithItsSteps(lesson));
        call.Db.Execute($"INSERT OR IGNORE INTO tutorial_form (account, form) VALUES ({account}, {lesson.ToString()})");
        return new Reply();
    }

    private static string FormOf(KQ_TutorialTYPE lesson) =>
        lesson switch
        {
            KQ_TutorialTYPE.Adventure => Stage,
            KQ_TutorialTYPE.LordOfElemental => Daily,
            KQ_TutorialTYPE.Arena => Arena,
            _ => lesson.ToString(),
        };

    private static KQ_TutorialTYPE LessonOf(string form) =>
        form switch
        {
            Stage => KQ_TutorialTYPE.Adventure,
            Daily => KQ_TutorialTYPE.LordOfElemental,
            Arena => KQ_TutorialTYPE.Arena,
            _ => Enum.Parse<KQ_TutorialTYPE>(form),
        };

    [EventListener]
    internal static void Finish(RunEnded ended)
    {
        var (hero, type) = (ended.Run.Hero, ended.Run.Stage.a_eType);
        if (type is KQ_StageType.mission or KQ_StageType.daily)
            Finish(hero.Service.Db, hero.Account, type == KQ_StageType.daily ? Daily : Stage);
    }
}
