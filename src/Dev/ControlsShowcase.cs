namespace Orvane.Dev;

/// <summary>
/// The developers' scene "dev_controls": a stage with sample data, to try stick, potion and their options in.
/// </summary>
public sealed class ControlsShowcase : KQ_PlayUI
{
    private const int SamplePotions = 180,
        RechargeSeconds = 12;

    [Needed]
    public Brawl Brawl = null!;

    [Needed]
    public KQ_GamePanelCtrl Panel = null!;

    [Needed]
    public KQ_GaugeCtrl LifeGauge = null!;

    private KQ_StageType kind = KQ_StageType.subjugate;
    private int usesAllowed = 5;
    private int heroes;

    public override bool EnableKeyINPUT() => base.EnableKeyINPUT() && !a_bShowsPopup;

    public override void OnTouchBackButton()
    {
        if (Input.Pause)
            OpenOptionSettingMenu();
    }

    /// <summary>Goes on in a stage of that kind, which allows so many uses between two recharges.</summary>
    public void Enter(KQ_StageType type, int uses)
    {
        (kind, usesAllowed) = (type, uses);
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
    public void Wound(int percent) =>
        m_vMainChar!.SetHP(Math.Min(m_vMainChar.a_iHP, m_vMainChar.a_iMaxHP * percent / 100));

    /// <summary>
    /// Hands the stick to a new hero: the classes in turn, with the first choice of their skills and then with the
    /// second.
    /// </summary>
    public void NextHero()
    {
        var record = Brawl.Record(
            KQ_ClassType.burster + (byte)(heroes % 3),
            heroes / 3 % 2 + 1,
            (KQ_ElementType)(heroes++ % 5)
        );
        m_vMainChar.OrNull()?.Remove();
        LifeGauge.Owner.SetActive(true);
        m_vMainChar = Brawl.Enter(record, Vector3.Zero);
        m_vMainChar.ResetNetstick(m_vNetstick);
        m_vMainChar.ResetUnitUI(LifeGauge, null, null, null, null);
        m_vCamera3D!.SetCamTarget(m_vMainChar);
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            m_vNetstick.ResetSKILL(slot, record.a_vSkillSLOTs[(int)slot], false);
        Enter(kind, usesAllowed);
    }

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
        a_vGamePanel = Panel;
        NextHero();
    }
}
