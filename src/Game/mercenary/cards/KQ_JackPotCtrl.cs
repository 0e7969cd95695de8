namespace Orvane.Game;

/// <summary>Banner that celebrates a valuable drop. It closes by itself.</summary>
public class KQ_JackPotCtrl : KQ_SimpleComp
{
    /// <summary>Effects by value of the drop: [0] the least valuable.</summary>
    public SceneObject?[]? m_vExclusiveUIs;

    /// <summary>[0] picture of a halcon, [1] picture of any other resource.</summary>
    public Sprite?[]? m_vIcon;

    /// <summary>Shows the amount that was dropped.</summary>
    public Label? m_vCountLabel;

    /// <summary>Shows the drop.</summary>
    /// <param name="btUIType">How valuable the drop is, from 1. With 0, no effect is shown.</param>
    public virtual void ResetUI(KQ_ResourceData? vDATA, int iCount, byte btUIType)
    {
        if (vDATA == null)
            return;

        var bHalcon = vDATA.a_eType is >= KQ_ResourceType.fire_halcon and <= KQ_ResourceType.dark_halcon;
        ResetICON(bHalcon ? 0 : 1, vDATA.a_strIconKey);
        ResetWealthK(m_vCountLabel, iCount);
        ResetExclusiveUIs(btUIType);
    }

    public void ResetICON(int iIndex, string? strIconKey)
    {
        foreach (var (i, vSprite) in (m_vIcon ?? []).Index())
            vSprite.OrNull()?.Owner.SetActive(i == iIndex);
        m_vIcon.At(iIndex).OrNull()?.SpriteName = strIconKey ?? "";
    }

    public void ResetExclusiveUIs(byte btUIType)
    {
        if (btUIType != 0)
            m_vExclusiveUIs.ShowOnly(btUIType - 1);
    }
}
