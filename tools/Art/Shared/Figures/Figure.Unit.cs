using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

public enum Role
{
    Townsperson,
    Monster,
    Hero,
}

public sealed partial class Figure
{
    private const float HitFlashSeconds = 0.16f;

    private static readonly (string Name, Tint Tint)[] ElementAuras =
    [
        ("fire", Tint.Fire),
        ("ice", Tint.Ice),
        ("thunder", Tint.Thunder),
        ("poison", Tint.Poison),
        ("dark", Tint.Dark),
    ];

    private static readonly string[] SpeakingMonsters = ["goblin", "golem", "ogre", "lich", "drake"];

    public Role Role { get; init; }

    /// <summary>
    /// How fast the unit moves while the clips "move" and "dash" play, in metres per second. The speeds must match the
    /// steps in these clips, so that the feet do not slide.
    /// </summary>
    public (float Move, float Dash) Speeds { get; set; }

    /// <summary>True if other units make way for this unit, and cannot grab it.</summary>
    public bool IsHeavy { get; set; }

    public float ExtraSpacing { get; set; }

    private float Radius => Role == Role.Monster ? ShadowRadius * 0.8f : 0.4f;

    private float Height
    {
        get
        {
            float namePlateHeight = Skeleton.Docks.Single(dock => dock.Name == "dock_head").Position.Y;
            return Role == Role.Monster ? namePlateHeight : namePlateHeight - 0.2f;
        }
    }

    private bool CanGrab => Motions.Exists(motion => motion.Name == "grab");

    private static string References(IEnumerable<string> ids) => string.Join(' ', ids.Select(id => $"#{id}"));

    private static string GradeEffects(string kind, int firstGrade)
    {
        var effects = Enumerable
            .Range(0, 8)
            .Select(grade => grade < firstGrade ? "none" : $"Prefabs/FX/Grades/{kind}_{grade}");
        return string.Join(' ', effects);
    }

    private XElement CreateTemplate()
    {
        string controller = Role switch
        {
            Role.Hero => "KQ_CharacterCtrl",
            Role.Monster => "KQ_MonsterCtrl",
            _ => "KQ_AnimatableUnit",
        };
        var template = XElement.Parse(
            Invariant(
                $"""
                <model name="{Name}" src="{ModelPath}" graph="animators/unit">
                  <{controller} id="unit" m_fHeight="{Height:0.##}" m_fRadius="{Radius:0.##}"
                      m_vDocks="#dock_hit #dock_head #dock_feet" m_vColliderHost="#host" m_vCamOffset="0 1.6 0" />
                  <KQ_ColliderHostCtrl id="host" m_vHostUnit="#unit" />
                  <KQ_GameObjCtrl id="holder" />
                  <GroundShadow Radius="{ShadowRadius}" />
                  <ClipSounds />
                  <node name="dock_hit" id="dock_hit" />
                  <node name="dock_head" id="dock_head" />
                  <node name="dock_feet" id="dock_feet" />
                  <object id="hull">
                    <CapsuleCollider Centre="0 {Height / 2:0.##} 0" Height="{Height:0.##}" Radius="{Radius:0.##}" />
                    <KQ_ColliderCtrl m_vColliderHost="#host" />
                  </object>
                </model>
                """
            )
        );
        var unit = template.Element(controller)!;

        if (Role != Role.Monster || SpeakingMonsters.Contains(Name))
        {
            var lines = Enumerable.Range(1, 3).Select(line => $"text_key_say_{Name}_{line}");
            AddAttributes(unit, $"""m_vSpeechList="{string.Join(' ', lines)}" """);
        }
        if (Role != Role.Townsperson)
            AddFighterParts(template, unit);
        if (Role == Role.Hero)
            AddHeroParts(template, unit);
        return template;
    }

    private void AddFighterParts(XElement template, XElement unit)
    {
        string weapons = References(AttackBuilder.Weapons.Select(weapon => weapon.Attribute("id")!.Value));
        AddAttributes(unit, Invariant($"""m_fDashSpeed="{Speeds.Dash:0.##}" m_vWeapons="{weapons}" """));
        AddMovementAndHitFlash(template);
        AddHitAndDeathMaterials(template);
        AddWeaponTrails(template);

        if (CanGrab)
        {
            AddAttributes(unit, """m_vGrabs="#dock_grab" """);
            AddElements(template, """<node name="dock_grab" id="dock_grab"><KQ_GrabCtrl m_vHost="#unit" /></node>""");
        }
        if (!IsHeavy)
            AddAttributes(unit, """m_vGrabHit="1" """);
        template.Add(AttackBuilder.Weapons);

        // Let the game create a monster's effects as soon as the monster appears, so that its first attack is not
        // delayed. Don't do this for heroes, because they often appear in menus, where they never attack.
        if (Role == Role.Monster)
        {
            var effects = AttackBuilder
                .Effects.Keys.Concat(AttackBuilder.Projectiles)
                .Select(effect => $"Prefabs/FX/{effect}");
            AddElements(template, $"""<SpawnPool Templates="{string.Join(' ', effects)}" />""");
        }

        if (EffectTint != null)
            AddAttributes(unit, $"""m_vElementColours="{EffectTint.Light} {EffectTint.Deep}" """);
        if (Portrait != null)
            template.Add(Portrait.ToXml());
    }

    private void AddMovementAndHitFlash(XElement template)
    {
        // A unit makes way for units with a lower priority number.
        int priority = 50;
        if (IsHeavy)
            priority = 10;
        else if (Role == Role.Hero)
            priority = 30;

        AddAttributes(
            template.Descendants("KQ_ColliderCtrl").Single(),
            """m_vHitDelegates="#holder.ChangeMaterials(0); #flash.ResetTimer()" """
        );
        AddElements(
            template,
            Invariant(
                $"""
                <NavAgent Radius="{Radius:0.##}" ElbowRoom="{ExtraSpacing}" Height="{Height:0.##}"
                    Speed="{Speeds.Move}" TurnSpeed="900" Priority="{priority}" enabled="false" />
                <RigidBody UsesGravity="false" />
                <KQ_TimerCtrl id="flash" m_bAutoStart="false">
                  <m_vTimer m_fTime="{HitFlashSeconds}" m_vDelegates="#holder.RestoreMaterials()" />
                </KQ_TimerCtrl>
                """
            )
        );
    }

    private void AddHitAndDeathMaterials(XElement template)
    {
        string hitMaterial = Role == Role.Hero ? "hurt" : "hit";
        foreach (string part in Parts.Keys.Prepend("body"))
        {
            string nodeName = part == "body" ? part : $"part_{part}";
            AddElements(
                template,
                $"""
                <node name="{nodeName}" id="{part}_part">
                  <KQ_MaterialCtrl><m_vPresets>
                    <entry m_vMaterials="materials/{hitMaterial}" m_strTimeProperty="_StartTime" />
                    <entry m_vMaterials="materials/die" m_strTimeProperty="_StartTime" />
                  </m_vPresets></KQ_MaterialCtrl>
                </node>
                """
            );
        }
    }

    private void AddWeaponTrails(XElement template)
    {
        if (Trails.Count == 0)
            return;

        foreach (var trail in Trails)
        {
            AddElements(
                template,
                Invariant(
                    $"""
                    <node name="{trail.Bone}">
                      <trail id="{trail.Bone}_trail" from="0 0 {trail.From}" to="0 0 {trail.To}"
                          colour="{trail.Colour}" emitting="false" />
                    </node>
                    """
                )
            );
        }

        string trails = References(Trails.Select(trail => $"{trail.Bone}_trail"));
        AddElements(template, $"""<ClipTrails Trails="{trails}" />""");
    }

    private void AddHeroParts(XElement template, XElement unit)
    {
        string parts = References(Parts.Keys.Select(part => $"{part}_part"));
        string fullSetAuras = References(ElementAuras.Select(element => $"whole_{element.Name}"));
        string halfSetAuras = References(ElementAuras.Select(element => $"half_{element.Name}"));
        AddAttributes(
            unit,
            $"""
            m_eNetHostTYPE="Char" m_vRootBone="#root" m_vCharCapsuleCollider="#hull" m_vMeshParts="{parts}"
            m_vDamageCtrl="Prefabs/UI/InGame/in_game_damage_hero"
            m_vDynamicGaugeObject="Prefabs/UI/InGame/in_game_dynamic_gauge_hero"
            m_vLevelUpFX="Prefabs/FX/fx_level_up" m_vPotionFX="Prefabs/FX/fx_potion" m_vEnterFX="Prefabs/FX/fx_cast"
            m_vImmotalFX="#shield" m_vOverforceFX="Prefabs/FX/fx_overforce" m_vFixLocation="Prefabs/FX/fx_post"
            m_vGradeFXs="{GradeEffects("sparks", firstGrade: 4)}"
            m_vChemiGradeFXs="{GradeEffects("sheen", firstGrade: 3)}"
            m_MeleeBuffFXs="Prefabs/FX/fx_melee_card Prefabs/FX/fx_melee_special Prefabs/FX/fx_melee_king"
            m_vCompleteChemiFXs="{fullSetAuras}" m_vInCompleteChemiFXs="{halfSetAuras}"
            """
        );

        foreach (var effect in AttackBuilder.Effects.Values)
        {
            var recolouring = effect.Element("ElementColours");
            recolouring?.Remove();
        }

        // Don't show cutscenes when other players are present, because the fight would continue during the cutscene.
        AddElements(template, """<KQ_CutsceneCtrl m_bUseOnNetwork="false" />""");
        AddElements(
            template,
            """<node name="root" id="root" /><use id="shield" template="Prefabs/FX/fx_shield" active="false" />"""
        );
        foreach (var (element, tint) in ElementAuras)
        {
            AddElements(
                template,
                $"""
                <use id="half_{element}" template="Prefabs/FX/Bases/chemistry" active="false" colour="{tint.Light}"
                     endColour="{tint.Deep}" />
                <use id="whole_{element}" template="Prefabs/FX/Bases/chemistry" active="false" colour="{tint.Light}"
                     endColour="{tint.Deep}">
                  <change of="#circle" active="true" colour="{tint.Light}" />
                </use>
                """
            );
        }
    }

    private static void AddElements(XElement parent, string elements) =>
        parent.Add(XElement.Parse($"<all>{elements}</all>").Elements());

    private static void AddAttributes(XElement element, string attributes) =>
        element.Add(XElement.Parse($"<all {attributes} />").Attributes());
}
