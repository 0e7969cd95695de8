namespace Orvane.Game;

/// <summary>Shows numbers on labels that may change in every frame. This allocates no memory.</summary>
public static class NumberText
{
    // This is used instead of a text key, because it is the same in all languages.
    private const string Digits = "{0}";

    public static void Show(Label? vLabel, int iValue) => vLabel.OrNull()?.SetNumbers(Digits, iValue);
}
