namespace Orvane.Game;

/// <summary>Celebrates a notable drop, and goes by itself.</summary>
public class KQ_JackPotCtrl : KQ_SimpleComp
{
    /// <summary>One for each degree of luck, from 1.</summary>
    public SceneObject?[]? m_vExclusiveUIs;

    /// <summary>The picture of a halcon, and that of any other resource.</summary>
    public Sprite?[]? m_vIcon;

    /// <summary>How many fell.</summary>
    public Label? m_vCountLabel;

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
