namespace Orvane.Game;

/// <summary>For labels that are given a plain number in every frame.</summary>
public static class NumberText
{
    /// <summary>The same in every language, so that it needs no row of the texts.</summary>
    private const string Digits = "{0}";

    public static void Show(Label? vLabel, int iValue) => vLabel.OrNull()?.SetNumbers(Digits, iValue);

    public static void ShowGrouped(Label? vLabel, int iValue) =>
        vLabel.OrNull()?.SetNumbers("text_key_ui_format_wealth", iValue);
}
