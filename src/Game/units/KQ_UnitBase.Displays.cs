namespace Orvane.Game;

// What shows a unit's state: the widgets that a screen lends it, and those that float over it.
public partial class KQ_UnitBase
{
    [AssetName(typeof(SceneObject))]
    private const string DamageTemplate = "Prefabs/UI/InGame/in_game_damage";

    [AssetName(typeof(SceneObject))]
    private const string OthersTemplate = "Prefabs/UI/InGame/in_game_damage_others";

    [AssetName(typeof(SceneObject))]
    private const string PlateTemplate = "Prefabs/UI/InGame/in_game_dynamic_gauge_base";

    [AssetName(typeof(SceneObject))]
    private const string BubbleTemplate = "Prefabs/UI/InGame/in_game_speech_bubble";

    [TextKey]
    private const string LevelKey = "text_key_ui_format_level";

    /// <summary>Templates of its own for plate and bubble. An inactive one means that it has none.</summary>
    public SceneObject? m_vDynamicGaugeObject,
        m_vSpeechBubbleObject;

    /// <summary>A template of its own for the numbers of the blows that it takes.</summary>
    public KQ_DamageCtrl? m_vDamageCtrl;

    /// <summary>Metres from the camera's target at which the lent widgets go, and at which they come back.</summary>
    public float m_fOutBoundUI = 16,
        m_fInBoundUI = 15;

    /// <summary>Whether they do.</summary>
    public bool m_bCheckUnitUI = true;

    /// <summary>The name on the plate of a unit that the scene places.</summary>
    [TextKey]
    public string m_strUnitNameKEY = "";

    private KQ_DamageCtrl? m_vOthersDamageCtrl;
    protected int m_iMercenaryIndex = 100;
    protected KQ_GaugeCtrl? m_vGaugeEXP;
    protected KQ_GaugeCtrl? m_vGaugeHP;
    protected Sprite? m_vGaugeSprite;
    protected SceneObject? m_vMercenarySkillRoot;
    protected Label? m_vLevelUI;
    protected internal KQ_DynamicGaugeCtrl? m_vDynamicGaugeCtrl;
    protected KQ_DynamicSpeechBubbleCtrl? m_vSpeechBubbleCtrl;
    protected SceneObject? m_vMoveToBossBTN;

    public KQ_GaugeCtrl? a_vGaugeHP => m_vGaugeHP.OrNull();
    public KQ_GaugeCtrl? a_vGaugeEXP => m_vGaugeEXP.OrNull();
    public KQ_DynamicGaugeCtrl? a_vDynamicGaugeCtrl => m_vDynamicGaugeCtrl.OrNull();
    public KQ_DynamicSpeechBubbleCtrl? a_vSpeechBubbleCtrl => m_vSpeechBubbleCtrl.OrNull();

    [NotContent]
    public SceneObject? a_vMoveToBossBTN
    {
        get => m_vMoveToBossBTN.OrNull();
        set => m_vMoveToBossBTN = value;
    }

    [NotContent]
    public int a_iMercenaryIndex
    {
        get => m_iMercenaryIndex;
        set => m_iMercenaryIndex = value;
    }

    [NotContent]
    public bool a_bCheckUnitUI
    {
        get => m_bCheckUnitUI;
        set => m_bCheckUnitUI = value;
    }

    /// <summary>The stage's panel, if this is the character that it shows.</summary>
    private KQ_GamePanelCtrl? OwnPanel =>
        CurrentScreen is KQ_PlayUI vStage && vStage.a_vMainChar == this ? vStage.a_vGamePanel.OrNull() : null;

    public virtual void ResetUnitUI(
        KQ_GaugeCtrl? vGaugeHP,
        KQ_GaugeCtrl? vGaugeEXP,
        Label? vLevelUI,
        Sprite? vGaugeSprite,
        SceneObject? vMercenarySkillRoot
    )
    {
        (m_vGaugeHP, m_vGaugeEXP, m_vLevelUI) = (vGaugeHP, vGaugeEXP, vLevelUI);
        (m_vGaugeSprite, m_vMercenarySkillRoot) = (vGaugeSprite, vMercenarySkillRoot);
        if (!m_bCheckUnitUI)
            EnableUnitUI(true, false);

        InitGaugeEXP();
        InitGaugeHP();
        ResetLevelUI();
    }

    public virtual void InitGaugeHP() => ShowHP(bAtOnce: true);

    public virtual void UpdateGaugeHP() => ShowHP(bAtOnce: false);

    public virtual void InitGaugeEXP() => ShowEXP(bAtOnce: true);

    public virtual void UpdateGaugeEXP() => ShowEXP(bAtOnce: false);

    public virtual void ResetLevelUI()
    {
        if (m_vLevelUI.Exists() && m_vUnitBaseDB != null)
            ResetFormatKEY(m_vLevelUI, LevelKey, m_vUnitBaseDB.a_iLevel);
    }

    public virtual bool IsUnitUIEnabled() => IsActive(m_vGaugeEXP) || IsActive(m_vGaugeHP) || IsActive(m_vLevelUI);

    /// <param name="bDetach">Hiding, it also gives the widgets back.</param>
    public virtual void EnableUnitUI(bool bEnable, bool bDetach)
    {
        m_vGaugeEXP.OrNull()?.Owner.SetActive(bEnable);
        m_vGaugeHP.OrNull()?.Owner.SetActive(bEnable);
        m_vMercenarySkillRoot.OrNull()?.SetActive(bEnable);
        m_vLevelUI.OrNull()?.Owner.SetActive(bEnable);
        if (bEnable || !bDetach)
            return;

        (m_vGaugeEXP, m_vGaugeHP, m_vMercenarySkillRoot, m_vLevelUI) = (null, null, null, null);
        DeleteMercenaryIndex();
        m_iMercenaryIndex = 100;
    }

    public void DeleteMercenaryIndex() =>
        (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vGamePanel.OrNull()?.DeleteMercenaryIndex(m_iMercenaryIndex);

    public virtual void CheckBoundUnitUI()
    {
        if (
            !m_bCheckUnitUI
            || !(m_vGaugeEXP.Exists() || m_vGaugeHP.Exists() || m_vLevelUI.Exists())
            || KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull()?.a_vTarget.OrNull() is not { } vWatched
        )
        {
            return;
        }

        var fDistance = Vector3.Distance(Owner.Position, vWatched.Owner.Position);
        var bShown = IsUnitUIEnabled();
        if (bShown ? fDistance > m_fOutBoundUI : fDistance < m_fInBoundUI)
            EnableUnitUI(!bShown, false);
    }

    public virtual void DetachMoveToBossBTN()
    {
        m_vMoveToBossBTN.OrNull()?.SetActive(false);
        m_vMoveToBossBTN = null;
    }

    /// <summary>One that is not run must be given back with <c>Owner.Recycle</c>.</summary>
    public virtual KQ_DamageCtrl? CreateDamageCtrl() => CreateDamageCtrl(ref m_vDamageCtrl, DamageTemplate);

    /// <summary>
    /// What others do to each other stands back behind what the player does and suffers, unless he only looks on.
    /// </summary>
    internal KQ_DamageCtrl? ShowBlowOf(KQ_UnitBase? vAttacker) =>
        HostStage.OrNull()?.a_vMainChar.OrNull() is { m_eMeleeBattleType: not KQ_MeleeBattleType.Watch } vHero
        && vHero != this
        && vHero != vAttacker
            ? CreateDamageCtrl(ref m_vOthersDamageCtrl, OthersTemplate)
            : CreateDamageCtrl();

    /// <summary>A unit that registers again keeps the plate that it has.</summary>
    public virtual KQ_DynamicGaugeCtrl? CreateDynamicGaugeCtrl(KQ_RelationType eRelationType, KQ_UnitType eUnitType)
    {
        m_vDynamicGaugeCtrl = m_vDynamicGaugeCtrl.OrNull()
            ?? CreateFloating<KQ_DynamicGaugeCtrl>(m_vDynamicGaugeObject, PlateTemplate);
        if (m_vDynamicGaugeCtrl.OrNull() is not { } vPlate)
            return null;

        vPlate.a_eUnitType = eUnitType;
        vPlate.a_eRelationType = KQ_UIBase.a_bCanUseNET ? eRelationType : KQ_RelationType.none;
        vPlate.a_fInitializeValue = 1;
        vPlate.SetNameLabel(
            eUnitType switch
            {
                KQ_UnitType.Char => m_strNickName,
                KQ_UnitType.Scene => m_strUnitNameKEY,
                _ => "",
            }
        );

        // Where teams meet, red is a team. A defender must be able to tell his guards from the raiders too.
        if (KQ_UIBase.CurrentMode is { IsPvp: true } && eUnitType == KQ_UnitType.None)
        {
            var bAlly = HostStage.OrNull()?.a_vMainChar.OrNull()?.GetRelationType(this) == KQ_RelationType.alliance;
            vPlate.m_vLifeBar.OrNull()?.SpriteName = bAlly ? "gauge_hp" : "gauge_exp";
        }

        UpdateGaugeHP();
        return vPlate;
    }

    public virtual KQ_DynamicSpeechBubbleCtrl? CreateSpeechBubbleCtrl() =>
        m_vSpeechBubbleCtrl = m_vSpeechBubbleCtrl.OrNull()
            ?? CreateFloating<KQ_DynamicSpeechBubbleCtrl>(m_vSpeechBubbleObject, BubbleTemplate);

    private static bool IsActive(Component? vDisplay) => vDisplay.Exists() && vDisplay.Owner.Active;

    private static void ShowShare(KQ_GaugeCtrl? vGauge, float fShare, bool bAtOnce)
    {
        if (bAtOnce)
            vGauge.OrNull()?.InitValue(fShare);
        else
            vGauge.OrNull()?.ResetValue(fShare);
    }

    private void ShowHP(bool bAtOnce)
    {
        m_iHP = Math.Clamp(m_iHP, 0, Math.Max(0, m_iMaxHP));
        var fShare = m_iMaxHP < 1 ? 0 : (float)m_iHP / m_iMaxHP;
        m_vGaugeHP.OrNull()?.ResetValueUI(m_iHP, m_iMaxHP);
        ShowShare(m_vGaugeHP, fShare, bAtOnce);
        m_vGaugeSprite.OrNull()?.Fill = 1 - fShare;
        ShowShare(m_vDynamicGaugeCtrl.OrNull()?.m_vGaugeCtrl, fShare, bAtOnce);
        OwnPanel.OrNull()?.UpdateHPValue();
    }

    private void ShowEXP(bool bAtOnce)
    {
        if (!m_vGaugeEXP.Exists() || m_vUnitBaseDB is not { } vDB)
            return;

        ShowShare(m_vGaugeEXP, vDB.a_lMaxEXP > 0 ? (float)vDB.a_lLevelEXP / vDB.a_lMaxEXP : 0, bAtOnce);
        OwnPanel.OrNull()?.UpdateExpValue();
    }

    private KQ_DamageCtrl? CreateDamageCtrl(ref KQ_DamageCtrl? vTemplate, string strTemplate)
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return null;

        vTemplate = vTemplate.OrNull()
            ?? KQ_ResMGR.a_inst.Load<SceneObject>(strTemplate).OrNull()?.Get<KQ_DamageCtrl>();
        var vCtrl = Float<KQ_DamageCtrl>(vScreen, vTemplate.OrNull()?.Owner.Spawn(vScreen.m_vFXs));
        if (!CanAttachDamageCtrl())
            vCtrl.OrNull()?.a_vHostUnit = null;

        return vCtrl;
    }

    private T? CreateFloating<T>(SceneObject? vOwnTemplate, string strTemplate)
        where T : KQ_BillboardCtrl =>
        KQ_UIBaseEx.a_vCurrent3D.OrNull() is { } vScreen && vOwnTemplate.OrNull() is not { Active: false }
            ? Float<T>(vScreen, vOwnTemplate.Exists() ? vScreen.CreateFX(vOwnTemplate) : vScreen.CreateFX(strTemplate))
            : null;

    private T? Float<T>(KQ_UIBaseEx vScreen, SceneObject? vOBJ)
        where T : KQ_BillboardCtrl
    {
        if (vOBJ.OrNull()?.Get<T>().OrNull() is not { } vCtrl)
        {
            vOBJ.OrNull()?.Destroy();
            return null;
        }

        (vCtrl.a_vCamera, vCtrl.a_vHostUnit) = (vScreen.a_v3DCameraHandle, this);
        vCtrl.ResetPosition(this);
        return vCtrl;
    }
}
