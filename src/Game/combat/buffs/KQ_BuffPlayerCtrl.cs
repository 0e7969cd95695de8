namespace Orvane.Game;

/// <summary>The buffs that one player of a free fight has picked up.</summary>
public class KQ_BuffPlayerCtrl : KQ_SimpleComp
{
    /// <summary>The player's name.</summary>
    public Label? m_vNameText;

    /// <summary>What the latest buff does.</summary>
    public LocalizedLabel? m_vOptionText;

    /// <summary>Lays out the icons, which are its children.</summary>
    [Needed]
    public Grid m_vIconGrid = null!;

    /// <summary>Marks the rare buffs.</summary>
    public SceneObject? m_vSpecialEffect;

    private readonly Dictionary<int, KQ_FreeFightBuffIconCtrl> m_dicBuffIconCtrl = [];
    private long m_lUnitID;

    public int a_iBuffIconCount => m_dicBuffIconCtrl.Count;

    /// <summary>False when that player is not in the stage, or the buff has no picture.</summary>
    public bool ResetCTRL(long lUnitID, int iBuffID, float fDuration)
    {
        m_lUnitID = lUnitID;
        if (Stage.OrNull()?.FindCHAR(lUnitID).OrNull() is not { } vPlayer)
            return false;

        m_vNameText.OrNull()?.Text = vPlayer.a_strNickName;
        if (!SetBuffIcon(iBuffID, fDuration))
            return false;

        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        ResetLocalizeKEY(m_vOptionText, vBuff?.a_strMsgKey);
        m_vSpecialEffect
            .OrNull()
            ?.SetActive(vBuff?.a_eBuffType is KQ_BuffData.Type.MeleeSpecial or KQ_BuffData.Type.MeleeKing);
        return true;
    }

    public bool SetBuffIcon(int iBuffID, float fDuration)
    {
        var vIcon = m_dicBuffIconCtrl.GetValueOrDefault(iBuffID).OrNull()
            ?? Stage.OrNull()?.AddItem<KQ_FreeFightBuffIconCtrl>(KQ_Constant.m_strFreeFightBuffIcon, m_vIconGrid.Owner);
        if (vIcon.Exists() && vIcon.ResetCTRL(m_lUnitID, iBuffID, fDuration, true))
        {
            m_dicBuffIconCtrl[iBuffID] = vIcon;
            return true;
        }

        m_dicBuffIconCtrl.Remove(iBuffID);
        vIcon.OrNull()?.Owner.Destroy();
        return false;
    }

    public void RemoveICON(int iBuffID)
    {
        if (m_dicBuffIconCtrl.Remove(iBuffID, out var vIcon))
            vIcon.OrNull()?.Owner.Destroy();

        if (m_dicBuffIconCtrl.Count == 0)
            Stage.OrNull()?.a_vGamePanel.OrNull()?.RemoveMeleeBuffPlayer(m_lUnitID);
    }
}
