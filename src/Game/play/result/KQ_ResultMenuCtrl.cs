namespace Orvane.Game;

/// <summary>What the player has left to pay another run, or a revival, with.</summary>
public class KQ_ResultMenuCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>By <see cref="KQ_ResultMenuItemType"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>The picture of the key or the points.</summary>
    public Sprite? m_vMainSprite;

    private const long m_lMostInFull = 1_000_000;

    private KQ_StageType m_eShown = KQ_StageType.count;

    public enum KQ_ResultMenuItemType
    {
        main,
        odin,
    }

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetITEM(m_eShown);

    public void ResetITEM(KQ_StageType eType)
    {
        m_eShown = eType;
        if (KQ_ResourceData.GetData(KQ_ResourceData.GetResourceType(eType)) is not { } vRow)
            return;

        var vAccount = Account;
        Owner.SetActive(true);
        m_vMainSprite.OrNull()?.SpriteName = vRow.a_strIconKey ?? "";
        var lHeld = vAccount.GetResources(vRow.a_eType);
        Show(KQ_ResultMenuItemType.main, lHeld, "text_key_format_val_per_max_val", "text_key_ui_format_val_tween");
        Show(KQ_ResultMenuItemType.odin, vAccount.a_lOdin, "text_key_ui_format_wealth", "text_key_format_damge_unit");

        void Show(KQ_ResultMenuItemType eItem, long lCount, string strFullKEY, string strThousandsKEY)
        {
            var bFull = lCount <= m_lMostInFull;
            ResetFormatKEY(
                m_vLabel.At((int)eItem),
                bFull ? strFullKEY : strThousandsKEY,
                bFull ? lCount : lCount / 1000,
                vRow.a_iCountMAX
            );
        }
    }
}
