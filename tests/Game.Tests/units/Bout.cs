namespace Orvane.Game.Tests;

/// <summary>
/// A client on a square field, 40 m wide, with the real stick and camera, and a hero that the player controls. The hero
/// begins in the middle. North is the positive Z direction, and up on the screen.
/// </summary>
public sealed class Bout : GameClient
{
    /// <summary>
    /// Z coordinate of the northern end of the ground. East of x = 10, a fall area is in front of this end.
    /// </summary>
    public const float NorthernEdge = 20;

    private readonly KQ_ClassType heroClass;
    private readonly int skillVariant;

    /// <param name="heroClass">The class of the hero.</param>
    /// <param name="skillVariant">1 or 2: which variant of each skill the hero has learned.</param>
    public Bout(KQ_ClassType heroClass = KQ_ClassType.burster, int skillVariant = 1)
    {
        this.heroClass = heroClass;
        this.skillVariant = skillVariant;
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
        Hero = Arena.Field.AddHero(Brawl.CreateHeroRecord(heroClass, skillVariant), Vector3.Zero);
        Screen.ControlHero(Hero);
        WaitFor(Hero.CanControl);
    }

    public KQ_CharacterCtrl Hero { get; }

    /// <summary>What the hero does now, as one of the m_iAnim constants of <see cref="KQ_AnimatableUnit"/>.</summary>
    public int HeroState => Hero.a_iActiveAnimState;

    public BoutScreen Screen => (BoutScreen)KQ_UIBase.a_vCurrentUI!;

    /// <summary>Returns the place that is this many metres north of the middle.</summary>
    public static Vector3 North(float metres) => Vector3.UnitZ * metres;

    /// <summary>Adds a monster and waits until its entrance has ended.</summary>
    public KQ_MonsterCtrl AddMonster(MonsterKind kind, Vector3 place)
    {
        var monster = Arena.Field.AddMonster(kind.ToPack(), place);
        WaitFor(monster.CanControl);
        return monster;
    }

    /// <summary>Adds a monster that never attacks, dodges or dies.</summary>
    public KQ_MonsterCtrl AddHarmlessMonster(Vector3 place, bool canBePushed = false) =>
        AddMonster(
            TestTables.CreateRow<KQ_UnitData>(
                $"strModel=Prefabs/Units/skeleton iHP=9999999 btCanAttack=1 btCanPushed={(canBePushed ? 1 : 0)}"
            ),
            place
        );

    public KQ_MonsterCtrl AddMonster(KQ_UnitData row, Vector3 place)
    {
        var spawn = TestTables.CreateRow<KQ_SpawnData>("btRelationType=1 iAdvRate=100");
        var record = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(row);
        var monster = (KQ_MonsterCtrl)
            Screen.CreateUnit(record, spawn, KQ_UnitType.None, place, place, default, bDoSpawnANI: false, 0)!;
        monster.m_lUnitID = monster.a_iID;
        WaitFor(monster.CanControl);
        return monster;
    }

    /// <summary>Makes a weapon of the attacker hit the target, without an attack animation.</summary>
    public static KQ_HitResult Hit(KQ_UnitBase attacker, KQ_UnitBase target, KQ_ColliderCtrl? weapon = null)
    {
        weapon ??= new KQ_ColliderCtrl();
        weapon.m_vColliderHost = attacker.a_vColliderHost;
        attacker.DisableWeapon();
        return target.OnHIT(new SceneObject("weapon").Add(weapon));
    }

    /// <summary>
    /// Runs the game for some seconds and returns the skills that the hero starts: "attack 1" to "attack 3" of a chain,
    /// "skill 1" to "skill 3", "linked skill 1" to "linked skill 3", and "weapon skill".
    /// </summary>
    /// <param name="seconds">How long the game runs.</param>
    /// <param name="eachFrame">Runs before each frame, with the number of the frame.</param>
    /// <param name="framesPerSecond">The frame rate.</param>
    public List<string> RecordSkills(float seconds, Action<int>? eachFrame = null, int framesPerSecond = 60)
    {
        var started = new List<string>();
        for (int frame = 0; frame < seconds * framesPerSecond; frame++)
        {
            int stateBefore = HeroState;
            eachFrame?.Invoke(frame);
            Step(1, 1f / framesPerSecond);
            if (HeroState != stateBefore && Hero.a_vActiveSkill is { } skill && skill.GetAnimState() == HeroState)
                started.Add(NameOf(skill));
        }

        return started;
    }

    /// <summary>Names a skill only if it belongs to the hero and has the right animation.</summary>
    private string NameOf(KQ_SkillBase skill)
    {
        int id = skill.a_iID - (int)heroClass * 100_000;
        int animation = skill.GetBlend();
        int firstSkill = skillVariant * 10 + 1;
        int firstAnimation = (skillVariant - 1) * 3;
        for (int number = 1; number <= 3; number++)
        {
            if (id == 1 && animation == number - 1)
                return $"attack {number}";
            if (id == firstSkill + number - 1 && animation == firstAnimation + number - 1)
                return $"skill {number}";
            if (id == 30 + number && animation == 5 + number)
                return $"linked skill {number}";
        }

        return id == 901 && animation == 10 ? "weapon skill" : $"unexpected: {skill.a_iID} with animation {animation}";
    }
}

public sealed class BoutScreen : KQ_UIBaseMMO
{
    /// <summary>True if the screen counts as shared with other players. No room is ready in either case.</summary>
    public bool IsShared { get; set; }

    /// <summary>The hits that the client has reported to the room.</summary>
    public List<CS_DEFEND_REQ> ReportedHits { get; } = [];

    public int Kills { get; private set; }

    public override bool a_bUseNET => IsShared;

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => ReportedHits.Add(vRecord);

    public override void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue) =>
        Kills += iValue;

    /// <summary>Lets the player control the hero.</summary>
    public void ControlHero(KQ_CharacterCtrl hero)
    {
        m_vMainChar = hero;
        hero.ResetNetstick(m_vNetstick);
        RegCHAR(hero, lHostID: 0, bMercenarySkill: true);
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            m_vNetstick.ResetSKILL(slot, hero.a_vCharacterDB!.a_vSkillSLOTs[(int)slot], bTutorial: false);
    }
}
