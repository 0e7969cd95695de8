namespace Orvane.Dev;

/// <summary>
/// The screen of the scene "dev_controls": a stage without a service, for trying out the controls, potions and their
/// options.
/// </summary>
public sealed class ControlsShowcase : KQ_PlayUI
{
    private const int SamplePotions = 180,
        RechargeSeconds = 12;

    /// <summary>Adds the hero and the monsters.</summary>
    [Needed]
    public Brawl Brawl = null!;

    [Needed]
    public KQ_GamePanelCtrl Panel = null!;

    /// <summary>Shows the hero's health.</summary>
    [Needed]
    public KQ_GaugeCtrl LifeGauge = null!;

    private KQ_StageType stageType = KQ_StageType.subjugate;
    private int potionsPerRecharge = 5;
    private int heroCount;

    public override bool EnableKeyINPUT() => base.EnableKeyINPUT() && !a_bShowsPopup;

    /// <summary>Opens the options, but only while the game is paused.</summary>
    public override void OnTouchBackButton()
    {
        if (Input.Pause)
            OpenOptionSettingMenu();
    }

    /// <summary>Continues as if this were a stage of another mode.</summary>
    /// <param name="potions">Number of potions that the player can drink before they have to recharge.</param>
    public void SwitchMode(KQ_StageType type, int potions)
    {
        stageType = type;
        potionsPerRecharge = potions;
        var row = new KQ_StageData();
        row.Load(SampleGame.CreateRow(("btType", (int)type), ("btPotion", potions), ("fPotionTime", RechargeSeconds)));
        a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(row);
        SampleGame.Account.a_iHPPotion = SamplePotions;
        Panel.a_vPotionCtrl!.ResetCTRL(row, m_vMainChar);
    }

    /// <summary>Lowers the hero's health to a percentage of the maximum.</summary>
    public void Wound(int percent) =>
        m_vMainChar!.SetHP(Math.Min(m_vMainChar.a_iHP, m_vMainChar.a_iMaxHP * percent / 100));

    /// <summary>
    /// Replaces the hero with the next one: first one of each class with the first variant of each skill, then one of
    /// each class with the second variant.
    /// </summary>
    public void NextHero()
    {
        const int classCount = 3;
        const int variantCount = 2;
        const int elementCount = 5;

        var record = Brawl.CreateHeroRecord(
            KQ_ClassType.burster + (byte)(heroCount % classCount),
            choice: heroCount / classCount % variantCount + 1,
            (KQ_ElementType)(heroCount % elementCount)
        );
        heroCount++;
        m_vMainChar.OrNull()?.Remove();
        LifeGauge.Owner.SetActive(true);
        m_vMainChar = Brawl.AddHero(record, Vector3.Zero);
        m_vMainChar.ResetNetstick(m_vNetstick);
        m_vMainChar.ResetUnitUI(LifeGauge, null, null, null, null);
        m_vCamera3D!.SetCamTarget(m_vMainChar);
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            m_vNetstick.ResetSKILL(slot, record.a_vSkillSLOTs[(int)slot], bTutorial: false);

        // Connects the potion button with the new hero.
        SwitchMode(stageType, potionsPerRecharge);
    }

    protected override void OnCreate()
    {
        SampleGame.Begin();
        base.OnCreate();
        Start(KQ_ResMGR.a_inst.PrepareSharedPopups());

        // Lets the hero drink potions automatically in both modes.
        KQ_ResMGR.a_inst.a_iBattleFieldAutoUsePotionState = 1;
        KQ_ResMGR.a_inst.a_iSubjugateAutoUsePotionState = 1;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        a_vGamePanel = Panel;
        NextHero();
    }
}
