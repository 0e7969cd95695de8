namespace Orvane.Game;

/// <summary>One buff with the time that it has left, or the place of an ancient buff that is not running.</summary>
public class KQ_BuffItemCtrl : KQ_SimpleComp
{
    /// <summary>The picture.</summary>
    [Needed]
    public KQ_IconCtrl m_vIcon = null!;

    /// <summary>The time left, in its largest unit.</summary>
    [Needed]
    public Label m_vBuffTimeLabel = null!;

    /// <summary>Points the ancient force out in the inventory.</summary>
    public SceneObject? m_vBuffEffect;

    /// <summary>Says in town that the ancient soul can be called.</summary>
    public SceneObject? m_vBuffableEffect;

    /// <summary>For an ancient buff that does not apply.</summary>
    public Material? m_vGrayMaterial;

    /// <summary>The colour of the time for which the ancient soul still rests.</summary>
    public Colour m_vRestColor = Colour.White;

    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    [TextKey]
    private const string SoulName = "text_key_resource_ancient_soul";

    private (string Key, int Count) m_vShownTime;

    public int a_iBuffID { get; private set; }

    public KQ_NoBuff a_eNoBuff { get; private set; } = KQ_NoBuff.Count;

    public bool IsBuff => a_iBuffID != 0;

    private static KQ_CharacterDB? Character => Account.GetCharacterDB();

    private static double SoulRest => Character?.a_vBuffCMD.GetBuffDB(AncientSoul)?.GetCool() ?? 0;

    /// <summary>A buff that does nothing where the player is, or is about to go, removes its icon.</summary>
    public void InitBuffItem(int iBuffID)
    {
        a_iBuffID = iBuffID;
        var vScreen = CurrentScreen;
        KQ_StageType? eStage =
            vScreen is KQ_PlayUI ? vScreen.a_eStageType
            : vScreen?.a_eUITYPE == KQ_UITYPE.StageUI ? KQ_StageType.mission
            : null;
        if (
            Character?.a_vBuffCMD.GetBuff(iBuffID)?.a_vData is { a_eImageType: >= 0 } vRow
            && (eStage == null || vRow.IsStageFlag(eStage.Value))
            && m_vIcon.SetImage(vRow.a_eImageType) != null
        )
        {
            Name(iBuffID == AncientSoul ? SoulName : vRow.a_strNameKEY);
            OnUpdate();
        }
        else
        {
            Owner.Destroy();
        }
    }

    public void InitNoBuffItem(KQ_NoBuff eType)
    {
        a_eNoBuff = eType;
        if (eType >= KQ_NoBuff.Count || Character is not { a_vAncientForce: { } vForce } vCharacter)
        {
            Owner.Destroy();
        }
        else if (eType == KQ_NoBuff.AncientSoul)
        {
            ShowSoul(vForce);
        }
        else
        {
            ShowForce(
                KQ_ItemGroupData.GetItemGroupData(vForce.a_iSetGroupID),
                vCharacter.AncientForceCheck(vCharacter)
            );
        }
    }

    public void OnUpdate()
    {
        if (IsBuff)
        {
            if (Character?.a_vBuffCMD.GetBuff(a_iBuffID) is not { } vBuff)
                Owner.Destroy();
            else if (!KQ_StageConsumables.Includes(a_iBuffID))
                ShowBuffTime(vBuff.a_fDuration);
        }
        else if (a_eNoBuff == KQ_NoBuff.AncientSoul)
        {
            if (Character?.a_vAncientForce is { a_bLiberate: false } && SoulRest is > 0 and var dRest)
            {
                m_vBuffTimeLabel.Colour = m_vRestColor;
                ShowBuffTime((float)dRest);
            }
            else
            {
                m_vBuffTimeLabel.Owner.SetActive(false);
            }
        }
    }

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
        else if (a_eNoBuff == KQ_NoBuff.AncientSoul && m_vBuffableEffect.OrNull()?.Active == true)
        {
            KQ_ResMGR.a_inst.LoadScene("ui_scene_ancientforce");
        }
        else
        {
            vScreen.OpenRewardInfoCTRL().OrNull()?.InitNoBuff(a_eNoBuff);
        }
    }

    public void ShowBuffTime(float fSeconds)
    {
        var vTime = TimeSpan.FromSeconds((long)fSeconds) switch
        {
            { Days: > 0 } vLeft => ("text_key_days2", vLeft.Days),
            { Hours: > 0 } vLeft => ("text_key_hours2", vLeft.Hours),
            { Minutes: > 0 } vLeft => ("text_key_minutes2", vLeft.Minutes),
            var vLeft => ("text_key_seconds2", vLeft.Seconds),
        };
        m_vBuffTimeLabel.Owner.SetActive(true);
        if (vTime != m_vShownTime)
            ResetFormatKEY(m_vBuffTimeLabel, (m_vShownTime = vTime).Key, m_vShownTime.Count);
    }

    private void Name(string? strKey) => Owner.Find<Tooltip>().OrNull()?.Text = strKey ?? "";

    private void ShowSoul(KQ_AncientForce vForce)
    {
        Name(SoulName);
        if (CurrentScreen is KQ_SquareUI)
            m_vBuffableEffect.OrNull()?.SetActive(Character!.a_bCanCallSoul);

        GreyUnless(
            vForce.a_bLiberate,
            m_vIcon.SetBuffImage(KQ_BuffType.AncientSoul, KQ_InfluenceType.None, KQ_ElementType.None, false)
        );
    }

    private void ShowForce(KQ_ItemGroupData? vSet, bool bApplies)
    {
        if (vSet != null)
        {
            GreyUnless(
                bApplies,
                m_vIcon.SetBuffImage(KQ_BuffType.AncientForce, vSet.a_eCategoryID, vSet.a_eElement, bApplies)
            );
        }

        m_vBuffEffect.OrNull()?.SetActive(CurrentScreen?.a_eUITYPE == KQ_UITYPE.InvenUI);
    }

    private void GreyUnless(bool bApplies, KQ_ImageData? vImage) =>
        vImage?.m_SPRITE.OrNull()?.Material = bApplies ? null : m_vGrayMaterial;
}
