namespace Orvane.Game.Tests;

/// <summary>
/// A client on a square field, 40 m wide, with the real stick and camera, and a hero that the player controls.
/// </summary>
public sealed class Bout : GameClient
{
    /// <summary>
    /// Z coordinate of the northern end of the ground. East of x = 10, a fall area is in front of this end.
    /// </summary>
    public const float Edge = 20;

    public Bout(KQ_ClassType kind = KQ_ClassType.burster, int choice = 1)
    {
        TestTables.Load();
        AddLayouts(
            (
                "scenes/bout",
                """
                <scene base="plain">
                  <Brawl />
                  <BoutScreen id="screen" m_vGameUIs="#controls" m_vRoot3D="#units" m_vFXs="#effects"
                      m_vCamera3D="#follower/control"
                              m_v3DCameraHandle="#follower" m_useSpeechBubble="false" />
                  <NavSurface Polygons="-20 0 -20, 20 0 -20, 20 0 20, -20 0 20" />
                  <object position="15 0 18"><BoxCollider Size="10 4 6" /><KQ_ColliderObjCtrl m_eAreaType="Fall" />
                  </object>
                  <use id="follower" template="Prefabs/Units/camera" />
                  <object id="units" />
                  <object id="effects" />
                  <change of="#root"><object id="controls" size="fill" /></change>
                </scene>
                """
            )
        );
        Scenes.Load("bout");
        Step(2);
        KQ_Util.RandomSeed(1);
        Hero = Arena.Field.AddHero(Brawl.CreateHeroRecord(kind, choice), Vector3.Zero);
        Screen.Steer(Hero);
        WaitFor(Hero.CanControl);
    }

    public KQ_CharacterCtrl Hero { get; }

    public BoutScreen Screen => (BoutScreen)KQ_UIBase.a_vCurrentUI!;

    /// <summary>Adds a monster from a level's tables, and waits until its entrance has ended.</summary>
    public KQ_MonsterCtrl Monster(string level, int unit, Vector3 place, int set = 0)
    {
        var monster = Arena.Field.AddMonster(
            new Pack
            {
                Level = level,
                Unit = unit,
                Set = set,
            },
            place
        );
        WaitFor(monster.CanControl);
        return monster;
    }

    /// <summary>Adds a monster that never attacks, dodges or dies.</summary>
    public KQ_MonsterCtrl Dummy(Vector3 place, bool pushed = false) =>
        Monster(
            TestTables.Make<KQ_UnitData>(
                $"strModel=Prefabs/Units/skeleton iHP=9999999 btCanAttack=1 btCanPushed={(pushed ? 1 : 0)}"
            ),
            place
        );

    public KQ_MonsterCtrl Monster(KQ_UnitData row, Vector3 place)
    {
        var spawn = TestTables.Make<KQ_SpawnData>("btRelationType=1 iAdvRate=100");
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(row);
        var monster = (KQ_MonsterCtrl)
            Screen.CreateUnit(record, spawn, KQ_UnitType.None, place, place, default, false, 0)!;
        monster.m_lUnitID = monster.a_iID;
        WaitFor(monster.CanControl);
        return monster;
    }

    /// <summary>Makes a weapon of the attacker hit the target, without an attack animation.</summary>
    public static KQ_HitResult Strike(KQ_UnitBase attacker, KQ_UnitBase target, KQ_ColliderCtrl? weapon = null)
    {
        weapon ??= new KQ_ColliderCtrl();
        weapon.m_vColliderHost = attacker.a_vColliderHost;
        attacker.DisableWeapon();
        return target.OnHIT(new SceneObject("weapon").Add(weapon));
    }

    /// <summary>
    /// Runs the game for some seconds and returns the skills that the unit starts, as "skill id/blend".
    /// </summary>
    public List<string> Watch(
        KQ_AnimatableUnit unit,
        float seconds,
        Action<int>? eachFrame = null,
        int framesASecond = 60
    )
    {
        var begun = new List<string>();
        for (int frame = 0; frame < seconds * framesASecond; frame++)
        {
            int before = unit.a_iActiveAnimState;
            eachFrame?.Invoke(frame);
            Step(1, 1f / framesASecond);
            if (
                unit.a_iActiveAnimState != before
                && unit.a_vActiveSkill is { } skill
                && skill.GetAnimState() == unit.a_iActiveAnimState
            )
            {
                begun.Add($"{skill.a_iID}/{skill.GetBlend()}");
            }
        }

        return begun;
    }
}

public sealed class BoutScreen : KQ_UIBaseMMO
{
    /// <summary>True if the screen counts as shared with other players. No room is ready in either case.</summary>
    public bool Shared { get; set; }

    public List<CS_DEFEND_REQ> Requests { get; } = [];

    public int Kills { get; private set; }

    public override bool a_bUseNET => Shared;

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => Requests.Add(vRecord);

    public override void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue) =>
        Kills += iValue;

    public void Steer(KQ_CharacterCtrl hero)
    {
        m_vMainChar = hero;
        hero.ResetNetstick(m_vNetstick);
        RegCHAR(hero, 0, true);
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            m_vNetstick.ResetSKILL(slot, hero.a_vCharacterDB!.a_vSkillSLOTs[(int)slot], false);
    }
}
