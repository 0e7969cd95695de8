namespace Orvane.Dev;

/// <summary>The developers' scene "dev_controls": a stage with sample data, to try stick, potion and their options in.</summary>
public sealed class ControlsShowcase : KQ_PlayUI
{
    private const int SamplePotions = 180, SampleAncientSkill = 211010, RechargeSeconds = 12;

    /// <summary>Its first fighter is the one to steer.</summary>
    [Needed] public DevFight Fight = null!;

    [Needed] public KQ_GamePanelCtrl Panel = null!;
    [Needed] public KQ_GaugeCtrl LifeGauge = null!;
    [Needed] public SceneObject HealEffect = null!;

    public override bool EnableKeyINPUT() => base.EnableKeyINPUT() && !a_bShowsPopup;

    public override void OnTouchBackButton()
    {
        if (Input.Back)
            OpenOptionSettingMenu();
    }

    /// <summary>Goes on in a stage of that kind, which allows so many uses between two recharges.</summary>
    public void Enter(KQ_StageType type, int uses)
    {
        var cells = JsonNode.Object();
        KQ_JSONCtrl.Set(cells, "btType", (int)type);
        KQ_JSONCtrl.Set(cells, "btPotion", uses);
        KQ_JSONCtrl.Set(cells, "fPotionTime", RechargeSeconds);
        var row = new KQ_StageData();
        row.Load(cells);
        a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(row);
        SampleGame.Account.a_iHPPotion = SamplePotions;
        Panel.a_vPotionCtrl!.ResetCTRL(row, m_vMainChar);
    }

    /// <summary>Leaves the hero that percentage of his life.</summary>
    public void Wound(int percent) => m_vMainChar!.a_iHP = Math.Min(m_vMainChar.a_iHP, m_vMainChar.a_iMaxHP * percent / 100);

    protected override void OnCreate()
    {
        SampleGame.Begin();
        base.OnCreate();
        Start(KQ_ResMGR.a_inst.PrepareSharedPopups());
        KQ_ResMGR.a_inst.a_iSubjugateAutoUsePotionState = KQ_ResMGR.a_inst.a_iBattleFieldAutoUsePotionState = 1;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        var record = SampleGame.Account.GetCharacterDB()!;
        var ancient = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, SampleAncientSkill);
        record.EquipSkill(KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(ancient)!);
        m_vMainChar = Fight.Fighters[0].Owner.Add(new DevHero { m_eUnitTYPE = KQ_UnitType.Char });
        m_vMainChar.ResetDB(record, null, default, m_vMainChar.Owner.Position, default, KQ_AnimatableUnit.m_iAnimCancel, 1);
        m_vMainChar.RegUNIT(0);

        a_vGamePanel = Panel;
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            a_vJoystickCtrl!.ResetSKILL(slot, record.a_vSkillSLOTs[(int)slot]);
        Enter(KQ_StageType.subjugate, 5);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        LifeGauge.ResetValue(m_vMainChar!.a_fHPpercentage / 100);
        m_v3DCameraHandle!.Position = m_vMainChar.Owner.Position;
    }
}
