namespace Orvane.Game;

/// <summary>
/// A popup that explains a reward or a buff. After opening it, call one of the methods <c>ResetMissionReward</c>,
/// <c>ResetLetterReward</c>, <c>InitBuff</c> and <c>InitNoBuff</c>.
/// </summary>
public partial class KQ_RewardPopupCtrl : KQ_Component
{
    /// <summary>The parent of the icon.</summary>
    public SceneObject? m_vRewardParent;

    /// <summary>The template of the icon.</summary>
    public SceneObject? m_vRewardImg;

    /// <summary>The labels, by <see cref="Label"/>.</summary>
    public Engine.Label?[]? m_vLabels;

    /// <summary>[2] makes the icon grey if a buff has no effect. The others are not used.</summary>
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

    /// <summary>Explains the reward of a mission.</summary>
    /// <param name="iCount">Number of pieces.</param>
    public void ResetMissionReward(KQ_MissionBase? vMission, int iCount)
    {
        if (vMission?.a_vMissionData is not { } vRow)
            return;

        var vIcon = CreateIcon();
        if (!vIcon.Exists())
            return;

        // The popup shows the amount as a number. So the picture is that of a single piece, and not that of a pile.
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

    /// <summary>Explains a resource that is attached to a mail.</summary>
    public void ResetLetterReward(KQ_ResourceType eType, int iShopID, int iCount)
    {
        var vIcon = CreateIcon();
        if (!vIcon.Exists())
            return;

        string? strExplain = null;
        var vImage = vIcon.SetResourceImage(eType, iShopID, KQ_IconCtrl.m_iPlainPicture, ref strExplain);
        ShowReward(vImage, strExplain, iCount);
    }

    private KQ_IconCtrl? CreateIcon() => KQ_IconCtrl.CreateImageCTRL(m_vRewardImg, m_vRewardParent);

    /// <summary>
    /// Shows a line that only some explanations have, and returns its label. Hidden lines leave no gap.
    /// </summary>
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
