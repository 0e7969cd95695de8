namespace Orvane.Game;

/// <summary>
/// Shows what the player has to pay another run or a revival with: dungeon keys or adventure points, and odin.
/// </summary>
public class KQ_ResultMenuCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Amounts. The index is a <see cref="KQ_ResultMenuItemType"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>Picture of the key or the points.</summary>
    public Sprite? m_vMainSprite;

    // Greater amounts are shown in thousands.
    private const long m_lMostInFull = 1_000_000;

    // Kind of the stage whose price is shown.
    private KQ_StageType m_eShown = KQ_StageType.count;

    public enum KQ_ResultMenuItemType
    {
        main,
        odin,
    }

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetITEM(m_eShown);

    /// <summary>
    /// Shows how much the player has of the resource that this kind of stage costs, and of odin, the premium currency.
    /// </summary>
    public void ResetITEM(KQ_StageType eType)
    {
        m_eShown = eType;
        if (KQ_ResourceData.GetData(KQ_ResourceData.GetResourceType(eType)) is not { } vPrice)
            return;

        Owner.SetActive(true);
        m_vMainSprite.OrNull()?.SpriteName = vPrice.a_strIconKey ?? "";
        ShowOwned(Account.GetResources(vPrice.a_eType), vPrice.a_iCountMAX);
        ShowOdin();
    }

    private void ShowOwned(long lOwned, int iMaximum)
    {
        var vLabel = m_vLabel.At((int)KQ_ResultMenuItemType.main);
        if (lOwned <= m_lMostInFull)
            ResetFormatKEY(vLabel, "text_key_format_val_per_max_val", lOwned, iMaximum);
        else
            ResetFormatKEY(vLabel, "text_key_ui_format_val_tween", lOwned / 1000, iMaximum);
    }

    private void ShowOdin()
    {
        var vOdinLabel = m_vLabel.At((int)KQ_ResultMenuItemType.odin);
        if (Account.a_lOdin <= m_lMostInFull)
            ResetFormatKEY(vOdinLabel, "text_key_ui_format_wealth", Account.a_lOdin);
        else
            ResetFormatKEY(vOdinLabel, "text_key_format_damge_unit", Account.a_lOdin / 1000);
    }
}
