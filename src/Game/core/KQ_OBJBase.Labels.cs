using System.Globalization;

namespace Orvane.Game;

public partial class KQ_OBJBase
{
    /// <summary>The format that shows its one value as it is.</summary>
    [TextKey]
    protected const string m_strValueKEY = "text_key_ui_format_val";

    [TextKey]
    protected const string m_strOkKEY = "text_key_ui_ok";

    /// <summary>What something is multiplied by: "X1.5".</summary>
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

    private const long ShortenedFrom = 1_000_000;

    public virtual void ResetLocalizeKEY(LocalizedLabel? vLabel, string? strKEY)
    {
        if (vLabel.Exists() && !string.IsNullOrEmpty(strKEY))
        {
            vLabel.Key = strKEY;
            vLabel.Refresh();
        }
    }

    /// <summary>Shows the key's text, taken as a format over the values, in whatever language is current.</summary>
    public virtual void ResetFormatKEY(Label? vLabel, string? strKEY, params object?[] vPARAMs)
    {
        if (vLabel.Exists() && !string.IsNullOrEmpty(strKEY))
            vLabel.SetFormat(strKEY, vPARAMs);
    }

    public virtual void ResetWealth(Label? vLabel, long lValue) => vLabel.OrNull()?.SetNumbers(WealthKey, lValue);

    /// <summary>A price, red when it is too high.</summary>
    public static void ShowPrice(Label? vLabel, long lPrice, bool bTooHigh)
    {
        vLabel.OrNull()?.SetNumbers(WealthKey, lPrice);
        vLabel.OrNull()?.Colour = Theme.Colours[bTooHigh ? "danger" : "text1"];
    }

    /// <summary>Face, level and name, as every list shows a player. Who has no hero yet has no level.</summary>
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

    /// <summary>From a million on, in thousands.</summary>
    public virtual void ResetWealthK(Label? vLabel, long lValue) =>
        ResetShortened(vLabel, lValue, WealthKey, ThousandsKey);

    /// <summary>As a number beside its icon.</summary>
    public virtual void ResetWealthX(Label? vLabel, long lValue) => vLabel.OrNull()?.SetNumbers(AmountKey, lValue);

    /// <summary>The same, and from a million on in thousands.</summary>
    public virtual void ResetWealthXK(Label? vLabel, long lValue) =>
        ResetShortened(vLabel, lValue, AmountKey, AmountThousandsKey);

    public virtual void ResetWealthAdded(Label? vLabel, long lValue, long lAdded) =>
        vLabel.OrNull()?.SetNumbers(WealthAddedKey, lValue, lAdded);

    /// <summary>The whole number in the text, with thousands separators. Any other text throws.</summary>
    public string InsertComma(string strValue) =>
        Localization.Format(WealthKey, long.Parse(strValue, CultureInfo.InvariantCulture));

    private void ResetShortened(Label? vLabel, long lValue, string strFullKEY, string strThousandsKEY)
    {
        var bShort = lValue >= ShortenedFrom;
        vLabel.OrNull()?.SetNumbers(bShort ? strThousandsKEY : strFullKEY, bShort ? lValue / 1000 : lValue);
    }
}
