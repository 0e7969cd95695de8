namespace Orvane.Game;

/// <summary>Explains one reward or one buff. Whoever opens it calls exactly one of its set-up operations.</summary>
public partial class KQ_RewardPopupCtrl : KQ_Component
{
    /// <summary>Where the icon is put.</summary>
    public SceneObject? m_vRewardParent;

    /// <summary>The icon's template.</summary>
    public SceneObject? m_vRewardImg;

    /// <summary>In the order of <see cref="Label"/>.</summary>
    public Engine.Label?[]? m_vLabels;

    /// <summary>The third greys the icon of a buff that does not apply.</summary>
    public Material?[]? m_vGrayMaterials;

    /// <summary>Shown beside the time that a buff has left.</summary>
    public SceneObject? m_vTimeIcon;

    public enum Label
    {
        name,
        value,
        explain,
        timeleft,
        stage,
    }

    public Engine.Label? GetLabel(Label eLabel) => m_vLabels.At((int)eLabel);

    public void ResetMissionReward(KQ_MissionBase? vMission, int iCount)
    {
        if (vMission?.a_vMissionData is not { } vRow || CreateIcon().OrNull() is not { } vIcon)
            return;

        string? strExplain = null;
        var vImage = vIcon.MissionRewardResource(
            vRow.a_eRewardType,
            vRow.a_iRewardGroupID,
            KQ_IconCtrl.m_iPlainPicture,
            ref strExplain
        );
        if (vImage != null)
            ShowReward(vImage, strExplain, iCount);
    }

    public void ResetLetterReward(KQ_ResourceType eType, int iShopID, int iCount)
    {
        if (CreateIcon().OrNull() is { } vIcon)
        {
            string? strExplain = null;
            var vImage = vIcon.SetResourceImage(eType, iShopID, KQ_IconCtrl.m_iPlainPicture, ref strExplain);
            ShowReward(vImage, strExplain, iCount);
        }
    }

    private KQ_IconCtrl? CreateIcon() => KQ_IconCtrl.CreateImageCTRL(m_vRewardImg, m_vRewardParent);

    /// <summary>The lines that only some contents have start hidden, so that the others close up.</summary>
    private Engine.Label? Reveal(Label eLabel)
    {
        var vLabel = GetLabel(eLabel);
        vLabel.OrNull()?.Owner.SetActive(true);
        return vLabel;
    }

    private void ShowReward(KQ_ImageData? vImage, string? strExplain, int iCount)
    {
        ResetFormatKEY(GetLabel(Label.name), vImage?.m_NAME);
        ResetFormatKEY(GetLabel(Label.explain), strExplain);
        ResetWealthX(Reveal(Label.value), iCount);
    }
}
