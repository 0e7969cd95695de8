namespace Orvane.Game;

/// <summary>
/// Icon of an active buff with its remaining time. It can also show an ancient buff that the hero doesn't have.
/// </summary>
public class KQ_BuffItemCtrl : KQ_SimpleComp
{
    /// <summary>Picture of the buff.</summary>
    [Needed]
    public KQ_IconCtrl m_vIcon = null!;

    /// <summary>Remaining time in its largest unit, such as "3 h".</summary>
    [Needed]
    public Label m_vBuffTimeLabel = null!;

    /// <summary>Effect that draws attention to the ancient force. Only shown in the inventory.</summary>
    public SceneObject? m_vBuffEffect;

    /// <summary>Effect that is shown in town while the player can call the ancient soul.</summary>
    public SceneObject? m_vBuffableEffect;

    /// <summary>Grey material for an ancient buff that the hero doesn't have.</summary>
    public Material? m_vGrayMaterial;

    /// <summary>Colour of the time until the ancient soul can be called again.</summary>
    public Colour m_vRestColor = Colour.White;

    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    [TextKey]
    private const string SoulName = "text_key_resource_ancient_soul";

    private (string Key, int Count) m_vShownTime;

    /// <summary>ID of the active buff. 0 if the icon shows an ancient buff that the hero doesn't have.</summary>
    public int a_iBuffID { get; private set; }

    /// <summary>Ancient buff that the hero doesn't have, or Count if the icon shows an active buff.</summary>
    public KQ_NoBuff a_eNoBuff { get; private set; } = KQ_NoBuff.Count;

    public bool IsBuff => a_iBuffID != 0;

    /// <summary>True if the icon tells the player that they can call the ancient soul.</summary>
    private bool OffersToCallSoul => m_vBuffableEffect.OrNull()?.Active == true;

    private static KQ_CharacterDB? CurrentHero => Account.GetCharacterDB();

    /// <summary>Seconds until the ancient soul can be called again.</summary>
    private static double SoulCooldown => CurrentHero?.a_vBuffCMD.GetBuffDB(AncientSoul)?.GetCool() ?? 0;

    /// <summary>Stage that the player is in or is about to select. Null in all other places.</summary>
    private static KQ_StageType? StageOfScreen
    {
        get
        {
            if (CurrentScreen is KQ_PlayUI vStage)
                return vStage.a_eStageType;

            return CurrentScreen?.a_eUITYPE == KQ_UITYPE.StageUI ? KQ_StageType.mission : null;
        }
    }

    /// <summary>Shows an active buff. If the buff doesn't work in the current stage, the icon removes itself.</summary>
    public void InitBuffItem(int iBuffID)
    {
        a_iBuffID = iBuffID;
        var vBuff = CurrentHero?.a_vBuffCMD.GetBuff(iBuffID)?.a_vData;
        if (vBuff == null || !WorksHere(vBuff) || !TryShowPicture(vBuff))
        {
            Owner.Destroy();
            return;
        }

        // The name in the soul's row has a gap for the name of a set: "Soul of {0}". SoulName has none.
        SetTooltip(iBuffID == AncientSoul ? SoulName : vBuff.a_strNameKEY);
        OnUpdate();
    }

    /// <summary>
    /// Shows an ancient buff that the hero doesn't have. Without an ancient force, the icon removes itself.
    /// </summary>
    public void InitNoBuffItem(KQ_NoBuff eType)
    {
        a_eNoBuff = eType;
        var vHero = CurrentHero;
        var vForce = vHero?.a_vAncientForce;
        if (eType >= KQ_NoBuff.Count || vHero == null || vForce == null)
            Owner.Destroy();
        else if (eType == KQ_NoBuff.AncientSoul)
            ShowAncientSoul(vForce);
        else
            ShowAncientForce(KQ_ItemGroupData.GetItemGroupData(vForce.a_iSetGroupID), vHero.HasWholeAncientSet);
    }

    /// <summary>
    /// Updates the remaining time, and removes the icon when its buff has ended. An icon can also stand for an ancient
    /// buff that the hero doesn't have yet (<see cref="a_eNoBuff"/>).
    /// </summary>
    public void OnUpdate()
    {
        if (IsBuff)
            UpdateBuff();
        else if (a_eNoBuff == KQ_NoBuff.AncientSoul)
            ShowSoulCooldown();
    }

    private void UpdateBuff()
    {
        if (CurrentHero?.a_vBuffCMD.GetBuff(a_iBuffID) is not { } vBuff)
        {
            Owner.Destroy();
            return;
        }

        // Buffs that last until the end of a stage have no time.
        if (!KQ_StageConsumables.Includes(a_iBuffID))
            ShowBuffTime(vBuff.a_fDuration);
    }

    /// <summary>
    /// Opens a description of the buff. The buff of the level challenge opens its goals instead. If the player can call
    /// the ancient soul now, its icon opens the screen for that.
    /// </summary>
    public void OnButton_Item()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        if (a_iBuffID == (int)KQ_BuffID.ChallengeLevel100)
        {
            if (vScreen.CreateChallengeLevelPopup().OrNull() is { } vPopup)
                vPopup.Start(vPopup.OnInit(a_iBuffID));
        }
        else if (IsBuff)
        {
            vScreen.OpenRewardInfoCTRL().OrNull()?.InitBuff(a_iBuffID);
        }
        else if (a_eNoBuff == KQ_NoBuff.AncientSoul && OffersToCallSoul)
        {
            KQ_ResMGR.a_inst.LoadScene("ui_scene_ancientforce");
        }
        else
        {
            // An icon without an active buff shows an ancient one that the hero doesn't have.
            vScreen.OpenRewardInfoCTRL().OrNull()?.InitNoBuff(a_eNoBuff);
        }
    }

    /// <summary>
    /// Shows a time in its largest unit. The label only changes if the number or the unit has changed.
    /// </summary>
    public void ShowBuffTime(float fSeconds)
    {
        var vLeft = TimeSpan.FromSeconds((long)fSeconds);
        var vTime = vLeft switch
        {
            { Days: > 0 } => ("text_key_days2", vLeft.Days),
            { Hours: > 0 } => ("text_key_hours2", vLeft.Hours),
            { Minutes: > 0 } => ("text_key_minutes2", vLeft.Minutes),
            _ => ("text_key_seconds2", vLeft.Seconds),
        };
        m_vBuffTimeLabel.Owner.SetActive(true);
        if (vTime == m_vShownTime)
            return;

        m_vShownTime = vTime;
        ResetFormatKEY(m_vBuffTimeLabel, m_vShownTime.Key, m_vShownTime.Count);
    }

    /// <summary>Returns false if the player is in a stage in which the buff has no effect.</summary>
    private static bool WorksHere(KQ_BuffData vBuff) => StageOfScreen is not { } eStage || vBuff.IsStageFlag(eStage);

    /// <summary>Shows the picture of a buff. Returns false if the buff has none.</summary>
    private bool TryShowPicture(KQ_BuffData vBuff) =>
        vBuff.a_eImageType >= 0 && m_vIcon.SetImage(vBuff.a_eImageType) != null;

    /// <summary>Shows the time until the player can call the ancient soul again, or hides the label.</summary>
    private void ShowSoulCooldown()
    {
        var dSeconds = SoulCooldown;

        // When the hero's ancient set is liberated, its skill is unlocked, and the player can't call its soul any more.
        var hasCallableSoul = CurrentHero?.a_vAncientForce is { a_bLiberate: false };
        var isWaiting = hasCallableSoul && dSeconds > 0;
        if (!isWaiting)
        {
            m_vBuffTimeLabel.Owner.SetActive(false);
            return;
        }

        m_vBuffTimeLabel.Colour = m_vRestColor;
        ShowBuffTime((float)dSeconds);
    }

    private void SetTooltip(string? strKey) => Owner.Find<Tooltip>().OrNull()?.Text = strKey ?? "";

    /// <summary>
    /// Shows the icon of the ancient soul. It is grey until the hero's ancient set has been liberated.
    /// </summary>
    private void ShowAncientSoul(KQ_AncientForce vForce)
    {
        SetTooltip(SoulName);

        // In town, an effect shows that the player can call the soul.
        if (CurrentScreen is KQ_SquareUI)
            m_vBuffableEffect.OrNull()?.SetActive(CurrentHero!.a_bCanCallSoul);

        var vImage = m_vIcon.SetImage(IMAGE_TYPE.ancient_soul_buff);
        SetGrey(vImage, isGrey: !vForce.a_bLiberate);
    }

    /// <summary>Shows the icon of the ancient force, a bonus for a complete set of ancient gear.</summary>
    /// <param name="vSet">Ancient set that the hero has chosen.</param>
    /// <param name="isComplete">True if the hero has equipped the whole set.</param>
    private void ShowAncientForce(KQ_ItemGroupData? vSet, bool isComplete)
    {
        if (vSet != null)
        {
            var vImage = m_vIcon.SetBuffImage(
                KQ_BuffType.AncientForce,
                vSet.a_eCategoryID,
                vSet.a_eElement,
                isComplete
            );
            SetGrey(vImage, isGrey: !isComplete);
        }

        // In the inventory, where the player equips the set, an effect draws attention to the icon.
        m_vBuffEffect.OrNull()?.SetActive(CurrentScreen?.a_eUITYPE == KQ_UITYPE.InvenUI);
    }

    private void SetGrey(KQ_ImageData? vImage, bool isGrey) =>
        vImage?.m_SPRITE.OrNull()?.Material = isGrey ? m_vGrayMaterial : null;
}
