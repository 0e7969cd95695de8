using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class SkillScenarios : IDisposable
{
    private const int Earthsplitter = 100011;
    private const int MeteorSlam = 100021;
    private const int Whirlwind = 100022;
    private const int IronCharge = 100023;
    private const int Execution = 100031;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Character => player.Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Learned_levelled_and_equipped_skills_are_paid_for_and_survive_a_restart()
    {
        Open(level: 12, gold: 100_000, odin: 500);
        player.Picture("active");
        Assert.False(player.CanTap("raiseOdin/button"));

        player.Tap("takedown/second");
        player.Picture("unlearned");
        Assert.NotNull(player.Find("takedown/second/lock"));
        Pay("learnGold", gold, Row(MeteorSlam).a_iUseGoldLearn);
        Assert.Null(player.Find("takedown/second/lock"));
        Assert.Null(player.Find("skillsNew"));

        // The skill's next level requires a higher hero level. Therefore the mark disappears, and only the premium
        // currency can buy the level.
        Assert.Null(player.Find("takedown/second/mark"));
        Assert.False(player.CanTap("raiseGold/button"));
        player.Tap("stat2/button");
        string promised = player.TextOf("detail/next");
        player.Tap("raiseOdin/button");
        player.TapButton("text_key_ui_cancel");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_skill_statup));
        Pay("raiseOdin", odin, Row(MeteorSlam).getCostOdin(1), confirm: true);
        Assert.Equal(promised, player.TextOf("detail/now"));
        TapAndWait("equip");
        player.Picture("equipped");
        Assert.Null(player.Find("takedown/first/equipped"));

        player.Tap("airborne/second");
        player.Picture("early");
        Pay("learnOdin", odin, Row(Whirlwind).a_iUseOdinLearn);

        // No skill of this column is learned, so none is selected until it is tapped.
        player.Tap("linkedTab");
        player.WaitForText(Localization.Get("text_key_ui_skill_choose"));
        player.Picture("linked_none");
        player.WaitAndTap("afterTakedown/first");
        Pay("learnGold", gold, Row(Execution).a_iUseGoldLearn);
        Pay("raiseGold", gold, Row(Execution).getCostGold(1));
        foreach (bool worn in (bool[])[true, false, true])
        {
            TapAndWait("equip");
            Assert.Equal(worn, player.Find("afterTakedown/first/equipped") != null);
        }

        player.Picture("linked");
        player.AssertInSync();
        player = scenario.Restart(player);
        player.WaitForSignIn();
        Assert.Equal([1, 2, 1], Skill(MeteorSlam).a_iSkillLevel!);
        Assert.Equal(MeteorSlam, Character.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!.a_iID);
        Assert.Equal(Execution, Character.GetLinkedSkill(KQ_LinkedSkillSLOT.Linkedskill_Takedown)!.a_iID);
        Assert.Equal((true, false), (Skill(MeteorSlam).a_IsEquip, Skill(Earthsplitter).a_IsEquip));

        player.GoTo("ui_scene_stage").EnterStage(StageIds.Intro);
        string? picture = Row(MeteorSlam).a_strIconSprite;
        player.WaitFor(() =>
            player.Stage.a_vJoystickCtrl?.m_vButton![1]!.Owner.FindAll<Sprite>().Any(s => s.SpriteName == picture)
            == true
        );
    }

    [Fact]
    public void Learning_passive_skills_raises_the_heros_stats_and_clears_the_new_marks()
    {
        Open(level: 2, gold: 10_000, odin: 500);
        Assert.True(KQ_UIBase.a_bHasNewSKILL);
        Assert.NotNull(player.Find("passiveMark"));
        Assert.Null(player.Find("activeMark"));

        player.Tap("passiveTab");
        player.Wait(0.5f);
        foreach (
            var (id, stat) in ((int, KQ_StatType)[])
                [(900001, KQ_StatType.AP), (900003, KQ_StatType.DP), (900005, KQ_StatType.HP)]
        )
        {
            int before = Character.GetSTAT(stat);
            var rows = Scenes.Find<KQ_SkillComponent_Passive>()!.Owner.FindAll<KQ_SkillTabItemPassiveCtrl>();
            player.Tap(rows.Single(row => row.m_vNAME.Key == KQ_FormulaData.GetStatTypename(stat)).Owner);
            if (Row(id).a_iCanLearnLevel <= 2)
                Pay("learnGold", gold, Row(id).a_iUseGoldLearn);
            else
                Pay("learnOdin", odin, Row(id).a_iUseOdinLearn, confirm: true);
            Pay("raiseOdin", odin, Row(id).getCostOdin(1), confirm: true);
            Assert.Equal(before + Skill(id).GetValueAtLevel(0, 2), Character.GetSTAT(stat));
        }

        player.Picture("passive");
        Assert.Null(player.Find("passiveMark"));
        Assert.False(KQ_UIBase.a_bHasNewSKILL);
        player.AssertInSync();
    }

    [Fact]
    public void The_gamepad_focus_moves_from_learning_a_skill_to_equipping_it()
    {
        Open(level: 12, gold: 100_000, odin: 0);
        player.Tap("takedown/second");
        player.FocusedControl = player.Widget("learnGold/button");

        // The button is disabled once the skill is equipped, but keeps the focus, so that repeated presses buy nothing.
        Assert.Equal(["equip", "equip"], Steps());
        Assert.NotNull(player.Find("takedown/second/equipped"));

        // The slot for skills after a knockdown is still empty, so equipping comes before raising.
        player.Tap("linkedTab");
        player.WaitAndTap("afterTakedown/first");
        player.FocusedControl = player.Widget("learnGold/button");
        Assert.Equal(["equip", "raiseGold/button"], Steps());
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));

        IEnumerable<string> Steps() =>
            Enumerable
                .Range(0, 2)
                .Select(_ =>
                {
                    player.Press(Key.PadSouth);
                    player.Wait(1.5f);
                    return player.FocusedControl!.Name == "button"
                        ? $"{player.FocusedControl.Parent!.Name}/button"
                        : player.FocusedControl.Name;
                });
    }

    [Fact]
    public void The_focus_never_moves_by_itself_to_the_button_that_levels_up_for_odin()
    {
        Open(level: 2, gold: 10_000, odin: 500);
        player.FocusedControl = player.Widget("raiseGold/button");
        while (player.CanTap("raiseGold/button"))
        {
            player.Press(Key.PadSouth);
            player.Wait(1.5f);
        }

        Assert.True(player.CanTap("raiseOdin/button"));
        Assert.Equal("raiseGold", player.FocusedControl?.Parent?.Name);

        player.Tap("passiveTab");
        player.Wait(0.5f);
        string attack = KQ_FormulaData.GetStatTypename(KQ_StatType.AP);
        var rows = Scenes.Find<KQ_SkillComponent_Passive>()!.Owner.FindAll<KQ_SkillTabItemPassiveCtrl>();
        player.Tap(rows.Single(row => row.m_vNAME.Key == attack).Owner);
        player.FocusedControl = player.Widget("learnGold/button");
        player.Press(Key.PadSouth);
        player.Wait(1.5f);
        Assert.True(player.CanTap("raiseOdin/button"));
        Assert.Equal("raiseGold", player.FocusedControl?.Parent?.Name);
    }

    [Fact]
    public void A_refused_skill_request_says_why_changes_nothing_and_keeps_the_screen_usable()
    {
        Open(level: 12, gold: 0, odin: 0);
        player.Tap("raiseGold/button");
        player.WaitForBox("text_key_ui_gold_shortage").Picture("no_gold");
        player.Back();

        player.WaitAndTap("airborne/second");
        player.Tap("learnOdin/button");
        player.WaitForBox("text_key_ui_odin_shortage").Back();
        player.WaitAndTap("learnOdin/button");
        player.Answer("text_key_ui_odin_shortage", "text_key_ui_cancel");
        Assert.IsType<KQ_SkillUI>(KQ_UIBase.a_vCurrentUI);
        Assert.False(Skill(Whirlwind).a_IsLearning);
        player.AssertInSync();

        int highest = Skill(Earthsplitter).GetMaximumLevel();
        scenario.InService(service =>
            service.Db.Execute($"UPDATE skill SET level0 = {highest} WHERE skill_id = {Earthsplitter}")
        );
        player.WaitAndTap("takedown/first");
        player.Tap("raiseGold/button");
        player.WaitForBox("text_key_ui_max_level_info");
        Assert.True(player.Account.IsSyncAPI());
        Assert.Equal(1, Skill(Earthsplitter).GetSkillLevel(0));
    }

    [Fact]
    public void Players_with_too_little_Odin_are_not_asked_to_spend_it()
    {
        Open(level: 2, gold: 10_000, odin: 0);
        while (player.CanTap("raiseGold/button"))
            TapAndWait("raiseGold/button");
        player.Tap("raiseOdin/button");
        player.WaitForBox("text_key_ui_odin_shortage");
    }

    [Fact]
    public void The_service_checks_skill_prices_and_level_requirements_itself()
    {
        Open(level: 12, gold: 100_000, odin: 0);
        long Raise() =>
            Spent(gold, () =>
                player.Run(player.Account.DoAPI_SKILL_STATUP(Skill(Earthsplitter), 0, 0, bTutorial: true))
            );
        Assert.Equal([0, Row(Earthsplitter).getCostGold(2)], [Raise(), Raise()]);

        // The third raise needs level 13.
        Assert.Equal(0, Raise());
        Assert.Equal((3, false), (Skill(Earthsplitter).GetSkillLevel(0), player.Account.IsSyncAPI()));
    }

    private KQ_CharSkillBase Skill(int id) => Character.a_dicSKILLs[id];

    private KQ_CharSkillData Row(int id) => Skill(id).a_vCharSkillData!;

    private void Open(int level, long gold, long odin)
    {
        // Start the hero at level 1 and add experience, because veterans have already learned all skills.
        player = scenario.StartHero("ui_scene_stage", gold: gold, prepare: (hero, ledger) =>
        {
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(level - 1)!.a_lTotalEXP);
            ledger.Charge(KQ_ResourceType.odin, ledger.AmountOf(KQ_ResourceType.odin));
            ledger.Pay(KQ_ResourceType.odin, odin);
        });
        player.WaitAndTap("prepareClose");
        player.Wait(1);
        player.Press(Key.K);
        player.WaitFor(() => player.CanTap("linkedTab"));
        player.Wait(0.5f);
    }

    private long Spent(KQ_ResourceType type, Action spend)
    {
        long before = player.Account.GetResources(type);
        spend();
        return before - player.Account.GetResources(type);
    }

    private void Pay(string button, KQ_ResourceType type, long price, bool confirm = false)
    {
        Assert.Equal($"{price:N0}", player.TextOf($"{button}/amount"));
        Assert.Equal(price, Spent(type, () => TapAndWait($"{button}/button", confirm)));
    }

    private void TapAndWait(string button, bool confirm = false)
    {
        player.WaitAndTap(button);
        if (confirm)
            player.TapButton("text_key_ui_ok");
        player.Step(2);
        player.WaitFor(() => player.Account.IsSyncAPI() && !KQ_UIBase.a_vCurrentUI!.a_bShowsPopup);
        player.Step(2);
    }
}
