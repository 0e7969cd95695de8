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

    /// <summary>Shows the amounts for a kind of stage.</summary>
    public void ResetITEM(KQ_StageType eType)
    {
        m_eShown = eType;
        if (KQ_ResourceData.GetData(KQ_ResourceData.GetResourceType(eType)) is not { } vPrice)
            return;

        Owner.SetActive(true);
        m_vMainSprite.OrNull()?.SpriteName = vPrice.a_strIconKey ?? "";
        Show(
            KQ_ResultMenuItemType.main,
            Account.GetResources(vPrice.a_eType),
            strFullKEY: "text_key_format_val_per_max_val",
            strThousandsKEY: "text_key_ui_format_val_tween"
        );
        Show(
            KQ_ResultMenuItemType.odin,
            Account.a_lOdin,
            strFullKEY: "text_key_ui_format_wealth",
            strThousandsKEY: "text_key_format_damge_unit"
        );

        void Show(KQ_ResultMenuItemType eItem, long lAmount, string strFullKEY, string strThousandsKEY)
        {
            var vLabel = m_vLabel.At((int)eItem);
            if (lAmount <= m_lMostInFull)
                ResetFormatKEY(vLabel, strFullKEY, lAmount, vPrice.a_iCountMAX);
            else
                ResetFormatKEY(vLabel, strThousandsKEY, lAmount / 1000, vPrice.a_iCountMAX);
        }
    }
}
