namespace Orvane.Game;

// Gauges, name plate, speech bubble and damage numbers of a unit. The panel of the screen lends gauges to a unit.
// Everything else floats over the unit.
public partial class KQ_UnitBase
{
    [AssetName(typeof(SceneObject))]
    private const string DamageTemplate = "Prefabs/UI/InGame/in_game_damage";

    [AssetName(typeof(SceneObject))]
    private const string OthersDamageTemplate = "Prefabs/UI/InGame/in_game_damage_others";

    [AssetName(typeof(SceneObject))]
    private const string PlateTemplate = "Prefabs/UI/InGame/in_game_dynamic_gauge_base";

    [AssetName(typeof(SceneObject))]
    private const string BubbleTemplate = "Prefabs/UI/InGame/in_game_speech_bubble";

    [TextKey]
    private const string LevelKey = "text_key_ui_format_level";

    /// <summary>
    /// Value of <see cref="a_iMercenaryIndex"/> for units that are not in the panel's list of mercenaries.
    /// </summary>
    private const int NoMercenaryIndex = 100;

    /// <summary>Template of a special name plate. If it is inactive, the unit has no name plate.</summary>
    public SceneObject? m_vDynamicGaugeObject;

    /// <summary>Template of a special speech bubble. If it is inactive, the unit has no speech bubble.</summary>
    public SceneObject? m_vSpeechBubbleObject;

    /// <summary>Template of special damage numbers.</summary>
    public KQ_DamageCtrl? m_vDamageCtrl;

    /// <summary>Distance in metres from the player's hero at which the gauges in the panel disappear.</summary>
    public float m_fOutBoundUI = 16;

    /// <summary>Distance in metres from the player's hero at which the gauges in the panel appear again.</summary>
    public float m_fInBoundUI = 15;

    /// <summary>If true, the gauges in the panel disappear when the player's hero is far away.</summary>
    public bool m_bCheckUnitUI = true;

    /// <summary>Name on the plate of a unit that belongs to the scene, such as a gate.</summary>
    [TextKey]
    public string m_strUnitNameKEY = "";

    /// <summary>Template of the damage numbers for hits that don't concern the player's hero.</summary>
    private KQ_DamageCtrl? m_vOthersDamageCtrl;

    protected int m_iMercenaryIndex = NoMercenaryIndex;

    // Gauges and other widgets that the panel has lent to the unit.
    protected KQ_GaugeCtrl? m_vGaugeEXP;
    protected KQ_GaugeCtrl? m_vGaugeHP;
    protected Sprite? m_vGaugeSprite;
    protected SceneObject? m_vMercenarySkillRoot;
    protected Label? m_vLevelUI;

    /// <summary>Name plate over the unit.</summary>
    protected internal KQ_DynamicGaugeCtrl? m_vDynamicGaugeCtrl;

    protected KQ_DynamicSpeechBubbleCtrl? m_vSpeechBubbleCtrl;

    /// <summary>Button that makes the player's hero run to this unit.</summary>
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

    /// <summary>Index of the unit in the panel's list of mercenaries.</summary>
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

    /// <summary>Panel of the stage if this is the player's hero, otherwise null.</summary>
    private KQ_GamePanelCtrl? PanelOfHero
    {
        get
        {
            if (CurrentScreen is not KQ_PlayUI vStage || vStage.a_vMainChar != this)
                return null;

            return vStage.a_vGamePanel.OrNull();
        }
    }

    /// <summary>Lends gauges and other widgets of the panel to the unit, and fills them.</summary>
    public virtual void ResetUnitUI(
        KQ_GaugeCtrl? vGaugeHP,
        KQ_GaugeCtrl? vGaugeEXP,
        Label? vLevelUI,
        Sprite? vGaugeSprite,
        SceneObject? vMercenarySkillRoot
    )
    {
        m_vGaugeHP = vGaugeHP;
        m_vGaugeEXP = vGaugeEXP;
        m_vLevelUI = vLevelUI;
        m_vGaugeSprite = vGaugeSprite;
        m_vMercenarySkillRoot = vMercenarySkillRoot;
        if (!m_bCheckUnitUI)
            EnableUnitUI(bEnable: true, bDetach: false);

        InitGaugeEXP();
        InitGaugeHP();
        ResetLevelUI();
    }

    /// <summary>Shows the health immediately.</summary>
    public virtual void InitGaugeHP() => ShowHealth(isAnimated: false);

    /// <summary>Shows the health. The gauges move to the new value.</summary>
    public virtual void UpdateGaugeHP() => ShowHealth(isAnimated: true);

    /// <summary>Shows the experience immediately.</summary>
    public virtual void InitGaugeEXP() => ShowExperience(isAnimated: false);

    /// <summary>Shows the experience. The gauge moves to the new value.</summary>
    public virtual void UpdateGaugeEXP() => ShowExperience(isAnimated: true);

    public virtual void ResetLevelUI()
    {
        if (m_vLevelUI.Exists() && m_vUnitBaseDB != null)
            ResetFormatKEY(m_vLevelUI, LevelKey, m_vUnitBaseDB.a_iLevel);
    }

    public virtual bool IsUnitUIEnabled() =>
        IsWidgetShown(m_vGaugeEXP) || IsWidgetShown(m_vGaugeHP) || IsWidgetShown(m_vLevelUI);

    /// <summary>Shows or hides the gauges in the panel.</summary>
    /// <param name="bDetach">If true and the gauges are hidden, the unit also gives them back to the panel.</param>
    public virtual void EnableUnitUI(bool bEnable, bool bDetach)
    {
        m_vGaugeEXP.OrNull()?.Owner.SetActive(bEnable);
        m_vGaugeHP.OrNull()?.Owner.SetActive(bEnable);
        m_vMercenarySkillRoot.OrNull()?.SetActive(bEnable);
        m_vLevelUI.OrNull()?.Owner.SetActive(bEnable);
        if (bEnable || !bDetach)
            return;

        m_vGaugeEXP = null;
        m_vGaugeHP = null;
        m_vMercenarySkillRoot = null;
        m_vLevelUI = null;

        // The unit also leaves the panel's list of mercenaries.
        DeleteMercenaryIndex();
        m_iMercenaryIndex = NoMercenaryIndex;
    }

    /// <summary>Removes the unit from the panel's list of mercenaries.</summary>
    public void DeleteMercenaryIndex()
    {
        var vStage = (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull();
        vStage?.a_vGamePanel.OrNull()?.DeleteMercenaryIndex(m_iMercenaryIndex);
    }

    /// <summary>
    /// Hides the gauges in the panel when the player's hero goes away from the unit, and shows them when the hero comes
    /// back. Runs in every frame.
    /// </summary>
    public virtual void CheckBoundUnitUI()
    {
        var hasGauges = m_vGaugeEXP.Exists() || m_vGaugeHP.Exists() || m_vLevelUI.Exists();
        if (!m_bCheckUnitUI || !hasGauges)
            return;

        if (KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull()?.a_vTarget.OrNull() is not { } vPlayersHero)
            return;

        var fDistance = Vector3.Distance(Owner.Position, vPlayersHero.Owner.Position);
        var isShown = IsUnitUIEnabled();
        if (isShown && fDistance > m_fOutBoundUI)
            EnableUnitUI(bEnable: false, bDetach: false);
        else if (!isShown && fDistance < m_fInBoundUI)
            EnableUnitUI(bEnable: true, bDetach: false);
    }

    public virtual void DetachMoveToBossBTN()
    {
        m_vMoveToBossBTN.OrNull()?.SetActive(false);
        m_vMoveToBossBTN = null;
    }

    /// <summary>
    /// Creates a display for damage numbers. Call <c>Exec</c> on it to show them. If you don't, give it back with
    /// <c>Owner.Recycle</c>.
    /// </summary>
    public virtual KQ_DamageCtrl? CreateDamageCtrl() => CreateDamageCtrl(ref m_vDamageCtrl, DamageTemplate);

    /// <summary>
    /// Creates a display for the damage numbers of a hit on this unit. Hits that don't concern the player's hero have
    /// less noticeable numbers, unless the player is only watching.
    /// </summary>
    internal KQ_DamageCtrl? CreateDamageDisplay(KQ_UnitBase? vAttacker)
    {
        var vHero = HostStage.OrNull()?.a_vMainChar.OrNull();
        var isNoticeable = vHero == null || vHero.IsWatching || vHero == this || vHero == vAttacker;
        return isNoticeable ? CreateDamageCtrl() : CreateDamageCtrl(ref m_vOthersDamageCtrl, OthersDamageTemplate);
    }

    private string? NameOnPlate(KQ_UnitType eUnitType) =>
        eUnitType switch
        {
            KQ_UnitType.Char => m_strNickName,
            KQ_UnitType.Scene => m_strUnitNameKEY,
            _ => "",
        };

    /// <summary>
    /// Creates the name plate over the unit, or sets it up again if there is one. Returns null if the unit has none.
    /// </summary>
    /// <param name="eUnitType">None for a monster.</param>
    public virtual KQ_DynamicGaugeCtrl? CreateDynamicGaugeCtrl(KQ_RelationType eRelationType, KQ_UnitType eUnitType)
    {
        m_vDynamicGaugeCtrl = m_vDynamicGaugeCtrl.OrNull()
            ?? CreateFloatingDisplay<KQ_DynamicGaugeCtrl>(m_vDynamicGaugeObject, PlateTemplate);
        if (m_vDynamicGaugeCtrl.OrNull() is not { } vPlate)
            return null;

        vPlate.a_eUnitType = eUnitType;

        // The relation only matters among other players.
        vPlate.a_eRelationType = KQ_UIBase.a_bCanUseNET ? eRelationType : KQ_RelationType.none;
        const float fFullHealth = 1;
        vPlate.a_fInitializeValue = fFullHealth;
        vPlate.SetNameLabel(NameOnPlate(eUnitType));

        var isMonster = eUnitType == KQ_UnitType.None;
        if (isMonster && KQ_UIBase.CurrentMode.IsPvp)
            ShowSideOfMonster(vPlate);

        UpdateGaugeHP();
        return vPlate;
    }

    /// <summary>
    /// Where teams fight each other, the colour of a monster's gauge shows whether it is on the player's side. Enemies
    /// get the colour of the gauge for experience.
    /// </summary>
    private void ShowSideOfMonster(KQ_DynamicGaugeCtrl vPlate)
    {
        var isAlly = HostStage.OrNull()?.a_vMainChar.OrNull()?.GetRelationType(this) == KQ_RelationType.alliance;
        vPlate.m_vLifeBar.OrNull()?.SpriteName = isAlly ? "gauge_hp" : "gauge_exp";
    }

    public virtual KQ_DynamicSpeechBubbleCtrl? CreateSpeechBubbleCtrl()
    {
        m_vSpeechBubbleCtrl = m_vSpeechBubbleCtrl.OrNull()
            ?? CreateFloatingDisplay<KQ_DynamicSpeechBubbleCtrl>(m_vSpeechBubbleObject, BubbleTemplate);
        return m_vSpeechBubbleCtrl;
    }

    private static bool IsWidgetShown(Component? vWidget) => vWidget.Exists() && vWidget.Owner.Active;

    /// <param name="fValue">Value from 0 to 1.</param>
    private static void SetGauge(KQ_GaugeCtrl? vGauge, float fValue, bool isAnimated)
    {
        if (isAnimated)
            vGauge.OrNull()?.ResetValue(fValue);
        else
            vGauge.OrNull()?.InitValue(fValue);
    }

    private void ShowHealth(bool isAnimated)
    {
        m_iHP = Math.Clamp(m_iHP, 0, Math.Max(0, m_iMaxHP));
        var fHealth = m_iMaxHP < 1 ? 0 : (float)m_iHP / m_iMaxHP;
        m_vGaugeHP.OrNull()?.ResetValueUI(m_iHP, m_iMaxHP);
        SetGauge(m_vGaugeHP, fHealth, isAnimated);
        m_vGaugeSprite.OrNull()?.Fill = 1 - fHealth;
        SetGauge(m_vDynamicGaugeCtrl.OrNull()?.m_vGaugeCtrl, fHealth, isAnimated);
        PanelOfHero.OrNull()?.UpdateHPValue();
    }

    private void ShowExperience(bool isAnimated)
    {
        if (!m_vGaugeEXP.Exists() || m_vUnitBaseDB is not { } vDB)
            return;

        var fProgress = vDB.a_lMaxEXP > 0 ? (float)vDB.a_lLevelEXP / vDB.a_lMaxEXP : 0;
        SetGauge(m_vGaugeEXP, fProgress, isAnimated);
        PanelOfHero.OrNull()?.UpdateExpValue();
    }

    /// <summary>Creates a display for damage numbers at the unit.</summary>
    /// <param name="vTemplate">Template of the display. If it is null, it is loaded and stored here.</param>
    private KQ_DamageCtrl? CreateDamageCtrl(ref KQ_DamageCtrl? vTemplate, string strDefaultTemplate)
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return null;

        vTemplate = vTemplate.OrNull()
            ?? KQ_ResMGR.a_inst.Load<SceneObject>(strDefaultTemplate).OrNull()?.Get<KQ_DamageCtrl>();
        var vSpawned = vTemplate.OrNull()?.Owner.Spawn(vScreen.m_vFXs);
        var vDisplay = AttachDisplay<KQ_DamageCtrl>(vScreen, vSpawned);

        // Without a host unit, the numbers don't follow the unit, but stay where they appear.
        var isFollowing = CanAttachDamageCtrl();
        if (!isFollowing)
            vDisplay.OrNull()?.a_vHostUnit = null;

        return vDisplay;
    }

    /// <summary>
    /// Creates a display that floats over the unit. Returns null if the unit's own template is inactive, which means
    /// that the unit has no such display.
    /// </summary>
    private T? CreateFloatingDisplay<T>(SceneObject? vOwnTemplate, string strDefaultTemplate)
        where T : KQ_BillboardCtrl
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen || vOwnTemplate.OrNull() is { Active: false })
            return null;

        var vSpawned = vOwnTemplate.Exists() ? vScreen.CreateFX(vOwnTemplate) : vScreen.CreateFX(strDefaultTemplate);
        return AttachDisplay<T>(vScreen, vSpawned);
    }

    /// <summary>Puts a display over the unit. An object without the right component is destroyed.</summary>
    private T? AttachDisplay<T>(KQ_UIBaseEx vScreen, SceneObject? vOBJ)
        where T : KQ_BillboardCtrl
    {
        if (vOBJ.OrNull()?.Get<T>().OrNull() is not { } vDisplay)
        {
            vOBJ.OrNull()?.Destroy();
            return null;
        }

        vDisplay.a_vCamera = vScreen.a_v3DCameraHandle;
        vDisplay.a_vHostUnit = this;
        vDisplay.ResetPosition(this);
        return vDisplay;
    }
}
