namespace Orvane.Service;

/// <summary>What a tutorial lets the player try is free the first time, and charged from then on.</summary>
public static class TutorialForms
{
    [SchemaStep("tutorial_form")]
    internal const string Tables = """
        CREATE TABLE tutorial_form (
            account INTEGER NOT NULL REFERENCES account,
            form TEXT NOT NULL,
            PRIMARY KEY (account, form))
        """;

    /// <summary>Whether the call asks for its tutorial form and has not had it yet. A yes uses it up.</summary>
    public static bool TakeFree(WebCall call, Hero hero, string form) =>
        call.Byte("btTutorial") != 0 && call.Db.Execute($"INSERT OR IGNORE INTO tutorial_form VALUES ({hero.Account}, {form})") == 1;
}
