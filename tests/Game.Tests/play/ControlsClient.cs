namespace Orvane.Game.Tests;

/// <summary>
/// A client in a stage with the real stick and potion button. Its hero does nothing in frame updates.
/// </summary>
public sealed class ControlsClient : GameClient
{
    public ControlsClient(bool fixedStick = false)
    {
        TestTables.Load();
        SampleGame.Begin();
        KQ_ResMGR.a_inst.a_ControllerFixed = fixedStick;
        AddLayouts(("scenes/quiet", """<scene base="plain"><QuietStage /></scene>"""));
        Scenes.Load("quiet");
        Step(2);
    }

    public QuietStage Stage => (QuietStage)KQ_UIBase.a_vCurrentUI!;

    public KQ_JoystickCtrl Stick => Stage.a_vJoystickCtrl!;

    public QuietHero Hero => (QuietHero)Stage.a_vMainChar!;

    public void Hold(Key key)
    {
        Feed.KeyDown(key);
        Step();
    }
}

public sealed class QuietHero : KQ_CharacterCtrl
{
    public const int FullLife = 100_000;

    public KQ_SkillBase? Skill { get; set; }

    public override KQ_SkillBase? a_vActiveSkill => Skill;

    public override void ResetSTATs() => m_iHP = m_iMaxHP = FullLife;

    public override void OnUPDATE() { }

    public void Dodge() => m_fDodgeTime = KQ_Constant.a_fDodgeDelay;
}

public sealed class QuietStage : KQ_PlayUI
{
    public List<CS_DEFEND_REQ> Requests { get; } = [];

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => Requests.Add(vRecord);

    public KQ_PotionCtrl AddPotion(string stageRow, int owned)
    {
        var row = TestTables.Make<KQ_StageData>(stageRow);
        var potion = AddItem<KQ_PotionCtrl>(KQ_PotionCtrl.Template, null)!;
        a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(row);
        a_vGamePanel = Owner.Add(new KQ_GamePanelCtrl { m_vPotionCtrl = potion });
        potion.a_iHavePotion = owned;
        potion.ResetCTRL(row, m_vMainChar);
        return potion;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_vMainChar = new SceneObject("hero").Add(new QuietHero { m_eUnitTYPE = KQ_UnitType.Char, m_lUnitID = 77 });
        m_vMainChar.ResetDB(SampleGame.Account.GetCharacterDB(), null, default, default, default, 0, 0);
        m_vMainChar.RegUNIT(0);
        m_vNetstick.ResetJoystickCtrl(AddItem<KQ_JoystickCtrl>(KQ_Constant.m_strJoystickUI, null));
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            a_vJoystickCtrl!.ResetSKILL(slot, m_vMainChar.a_vCharacterDB!.a_vSkillSLOTs[(int)slot]);
    }
}
