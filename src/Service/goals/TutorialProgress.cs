namespace Orvane.Service;

/// <summary>
/// Stores which tutorials each account has begun and finished. The game does not offer a finished tutorial again. What
/// a tutorial lets the player try, such as a run or a duel, is free until it is finished.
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

    // Before this migration, only begun tutorials were stored. Most of those players have finished them since.
    [Migration("tutorial_form.finished", After = "tutorial_form")]
    internal const string Finished = "ALTER TABLE tutorial_form ADD COLUMN finished INTEGER NOT NULL DEFAULT 1";

    // Names under which the tutorials are stored that have a free run or duel. All others are stored under the name of
    // their KQ_TutorialTYPE.
    public const string Stage = "stage";
    public const string Daily = "daily";
    public const string Arena = "arena";

    /// <summary>
    /// Stores a tutorial as begun, if the call belongs to one. Returns true if the player has not finished it yet, so
    /// that the call costs nothing.
    /// </summary>
    public static bool BeginAndCheckIfFree(WebCall call, Hero hero, string tutorial)
    {
        bool isTutorial = call.Byte("btTutorial") != 0;
        if (!isTutorial)
            return false;

        call.Db.Execute(
            $"INSERT OR IGNORE INTO tutorial_form (account, form, finished) VALUES ({hero.Account}, {tutorial}, 0)"
        );
        bool isFinished = call.Db.QueryScalar<bool>(
            $"SELECT finished FROM tutorial_form WHERE account = {hero.Account} AND form = {tutorial}"
        );
        return !isFinished;
    }

    /// <summary>Stores a tutorial as finished for a player who does not need it.</summary>
    public static void MarkFinished(Database db, long account, KQ_TutorialTYPE tutorial) =>
        db.Execute(
            $"""
            INSERT OR REPLACE INTO tutorial_form (account, form, finished)
            VALUES ({account}, {NameOf(tutorial)}, 1)
            """
        );

    /// <summary>Stores a tutorial as finished, if the player has begun it.</summary>
    private static void Finish(Database db, long account, string tutorial) =>
        db.Execute($"UPDATE tutorial_form SET finished = 1 WHERE account = {account} AND form = {tutorial}");

    /// <summary>Returns a number that has one bit for each <see cref="KQ_TutorialTYPE"/> that is finished.</summary>
    public static int GetFinishedBits(Database db, long account)
    {
        int bits = db.QueryColumn<string>($"SELECT form FROM tutorial_form WHERE account = {account} AND finished")
            .Sum(name => 1 << (int)TypeOf(name));

        // The item that the player has levelled up in the smithy's tutorial may have been sold since.
        bool hasGrownItem = db.QueryScalar<bool>(
            $"SELECT EXISTS (SELECT * FROM free_growth JOIN character ON character = serial WHERE account = {account})"
        );
        return hasGrownItem ? bits | 1 << (int)KQ_TutorialTYPE.Reinforce : bits;
    }

    /// <summary>Stores a tutorial as finished whose end only the client knows.</summary>
    [Answers("kq_lesson_learned")]
    internal static Reply FinishByClient(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var tutorial = (KQ_TutorialTYPE)call.Byte("btType");
        Refusal.ThrowUnless(KQ_AccountCtrl.EndsWithItsSteps(tutorial));
        call.Db.Execute($"INSERT OR IGNORE INTO tutorial_form (account, form) VALUES ({account}, {NameOf(tutorial)})");
        return new Reply();
    }

    private static string NameOf(KQ_TutorialTYPE tutorial) =>
        tutorial switch
        {
            KQ_TutorialTYPE.Adventure => Stage,
            KQ_TutorialTYPE.LordOfElemental => Daily,
            KQ_TutorialTYPE.Arena => Arena,
            _ => tutorial.ToString(),
        };

    private static KQ_TutorialTYPE TypeOf(string name) =>
        name switch
        {
            Stage => KQ_TutorialTYPE.Adventure,
            Daily => KQ_TutorialTYPE.LordOfElemental,
            Arena => KQ_TutorialTYPE.Arena,
            _ => Enum.Parse<KQ_TutorialTYPE>(name),
        };

    /// <summary>Finishes the tutorials of the adventures and the daily dungeon with the first run that ends.</summary>
    [EventListener]
    internal static void FinishWithRun(RunEnded ended)
    {
        var hero = ended.Run.Hero;
        var stageType = ended.Run.Stage.a_eType;
        if (stageType == KQ_StageType.mission)
            Finish(hero.Service.Db, hero.Account, Stage);
        else if (stageType == KQ_StageType.daily)
            Finish(hero.Service.Db, hero.Account, Daily);
    }
}
