using System.Globalization;

namespace Orvane.Game;

// Shows texts and numbers on labels.
public partial class KQ_OBJBase
{
    /// <summary>The text key of "{0}", which shows a value as it is.</summary>
    [TextKey]
    protected const string PlainValueKey = "text_key_ui_format_val";

    [TextKey]
    protected const string m_strOkKEY = "text_key_ui_ok";

    /// <summary>The text key of a factor, such as "X1.5".</summary>
    [TextKey]
    protected const string FactorKey = "text_key_ui_format_factor";

    [TextKey]
    private const string WealthKey = "text_key_ui_format_wealth";

    [TextKey]
    private const string WealthAddedKey = "text_key_ui_format_wealth_added";

    [TextKey]
    private const string ThousandsKey = "text_key_format_damge_unit";

    [TextKey]
    private const string AmountKey = "text_key_ui_format_magnification_val_k";

    [TextKey]
    private const string AmountThousandsKey = "text_key_ui_format_million";

    // Larger amounts are shown in thousands, such as "1,000K".
    private const long ShortenedFrom = 1_000_000;

    /// <summary>Shows the text of a key. The label keeps its text if there is no key.</summary>
    public virtual void ResetLocalizeKEY(LocalizedLabel? vLabel, string? strKEY)
    {
        if (vLabel.Exists() && !string.IsNullOrEmpty(strKEY))
        {
            vLabel.Key = strKEY;
            vLabel.Refresh();
        }
    }

    /// <summary>
    /// Shows the text of a key with its placeholders replaced by the values. The label follows when the player changes
    /// the language.
    /// </summary>
    public virtual void ResetFormatKEY(Label? vLabel, string? strKEY, params object?[] vPARAMs)
    {
        if (vLabel.Exists() && !string.IsNullOrEmpty(strKEY))
            vLabel.SetFormat(strKEY, vPARAMs);
    }

    /// <summary>Shows an amount with thousands separators.</summary>
    public virtual void ResetWealth(Label? vLabel, long lValue) => vLabel.OrNull()?.SetNumbers(WealthKey, lValue);

    /// <summary>Shows a price, in red if it is too high for the player.</summary>
    public static void ShowPrice(Label? vLabel, long lPrice, bool bTooHigh)
    {
        vLabel.OrNull()?.SetNumbers(WealthKey, lPrice);
        vLabel.OrNull()?.Colour = Theme.Colours[bTooHigh ? "danger" : "text1"];
    }

    /// <summary>
    /// Shows the portrait, level and name of a player in a list. Players without a hero get a general picture and no
    /// level.
    /// </summary>
    public static void ShowPlayer(
        Sprite? vFace,
        Label? vLevel,
        Label? vName,
        KQ_ClassType eClass,
        int iLevel,
        string? strName
    )
    {
        var bHasHero = eClass != KQ_ClassType.none;
        vFace.OrNull()?.SpriteName = bHasHero ? KQ_UIBase.GetClassSprite(eClass) : "menu_friend";
        vLevel.OrNull()?.Enabled = bHasHero;
        vLevel.OrNull()?.SetNumbers("text_key_ui_format_level", iLevel);
        vName.OrNull()?.Text = ColourTags.Escape(strName);
    }

    /// <summary>Shows an amount, in thousands if it is a million or more.</summary>
    public virtual void ResetWealthK(Label? vLabel, long lValue) =>
        ResetShortened(vLabel, lValue, WealthKey, ThousandsKey);

    /// <summary>Shows an amount beside the icon of what is counted.</summary>
    public virtual void ResetWealthX(Label? vLabel, long lValue) => vLabel.OrNull()?.SetNumbers(AmountKey, lValue);

    /// <summary>Shows an amount beside its icon, in thousands if it is a million or more.</summary>
    public virtual void ResetWealthXK(Label? vLabel, long lValue) =>
        ResetShortened(vLabel, lValue, AmountKey, AmountThousandsKey);

    /// <summary>Shows an amount and how much is added to it.</summary>
    public virtual void ResetWealthAdded(Label? vLabel, long lValue, long lAdded) =>
        vLabel.OrNull()?.SetNumbers(WealthAddedKey, lValue, lAdded);

    /// <summary>Adds thousands separators to a text that contains a whole number. Throws for any other text.</summary>
    public string InsertComma(string strValue) =>
        Localization.Format(WealthKey, long.Parse(strValue, CultureInfo.InvariantCulture));

    private void ResetShortened(Label? vLabel, long lValue, string strFullKEY, string strThousandsKEY)
    {
        if (lValue >= ShortenedFrom)
            vLabel.OrNull()?.SetNumbers(strThousandsKEY, lValue / 1000);
        else
            vLabel.OrNull()?.SetNumbers(strFullKEY, lValue);
    }
}
