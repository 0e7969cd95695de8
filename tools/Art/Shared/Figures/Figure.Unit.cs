using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>Which of the game's units a figure is.</summary>
public enum Role
{
    Townsperson,
    Monster,
    Hero,
}

// The template that makes a figure a unit of the game.
public sealed partial class Figure
{
    private static readonly string[] Elements = ["fire", "ice", "thunder", "poison", "dark"];

    /// <summary>The monsters that can speak. They do so as they roar, and so do their dyed kin.</summary>
    private static readonly string[] Talkers = ["goblin", "golem", "ogre", "lich", "drake"];

    public Role Role { get; init; }

    /// <summary>The metres a second at which its feet stand still, running and dashing.</summary>
    public (float Move, float Dash) Speeds { get; set; }

    /// <summary>Others give way to it.</summary>
    public bool IsHeavy { get; set; }

    public float ElbowRoom { get; set; }

    private float Radius => Role == Role.Monster ? ShadowRadius * 0.8f : 0.4f;

    private float Height =>
        Skeleton.Docks.Single(dock => dock.Name == "dock_head").Position.Y - (Role == Role.Monster ? 0 : 0.2f);

    private bool Grabs => Motions.Exists(motion => motion.Name == "grab");

    private static string Ids(IEnumerable<string> names) => string.Join(' ', names.Select(name => $"#{name}"));

    private static string Graded(string kind, int first) =>
        string.Join(
            ' ',
            Enumerable.Range(0, 8).Select(grade => grade < first ? "none" : $"Prefabs/FX/Grades/{kind}_{grade}")
        );

    private XElement Template()
    {
        string kind = Role switch
        {
            Role.Hero => "KQ_CharacterCtrl",
            Role.Monster => "KQ_MonsterCtrl",
            _ => "KQ_AnimatableUnit",
        };
        var template = XElement.Parse(
            Invariant(
                $"""
                <model name="{Name}" src="{ModelPath}" graph="animators/unit">
                  <{kind} id="unit" m_fHeight="{Height:0.##}" m_fRadius="{Radius:0.##}"
                      m_vDocks="#dock_hit #dock_head #dock_feet"
                          m_vColliderHost="#host" m_vCamOffset="0 1.6 0" />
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
        if (Role != Role.Monster || Talkers.Contains(Name))
        {
            Set(
                template.Element(kind)!,
                $"""m_vSpeechList="{string.Join(' ', Enumerable.Range(1, 3).Select(line =>
                $"text_key_say_{Name}_{line}"))}" """
            );
        }
        if (Role != Role.Townsperson)
            MakeFighter(template, template.Element(kind)!);
        if (Role == Role.Hero)
            MakeHero(template, template.Element(kind)!);
        return template;
    }

    private void MakeFighter(XElement template, XElement unit)
    {
        Set(
            unit,
            Invariant(
                $"""
                m_fDashSpeed="{Speeds.Dash:0.##}" m_vWeapons="{Ids(
                    Arsenal.Weapons.Select(weapon => weapon.Attribute("id")!.Value)
                )}"
                """
            )
        );
        Set(
            template.Descendants("KQ_ColliderCtrl").Single(),
            """m_vHitDelegates="#holder.ChangeMaterials(0); #flash.ResetTimer()" """
        );
        Add(
            template,
            Invariant(
                $"""
                <NavAgent Radius="{Radius:0.##}" ElbowRoom="{ElbowRoom}" Height="{Height:0.##}" Speed="{Speeds.Move}"
                    TurnSpeed="900"
                          Priority="{(
                    IsHeavy ? 10
                    : Role == Role.Hero ? 30
                    : 50
                )}" enabled="false" />
                <RigidBody UsesGravity="false" />
                <KQ_TimerCtrl id="flash" m_bAutoStart="false"><m_vTimer m_fTime="0.16"
                              m_vDelegates="#holder.RestoreMaterials()" /></KQ_TimerCtrl>
                """
            )
        );
        foreach (string view in Parts.Keys.Select(part => $"part_{part}").Prepend("body"))
        {
            Add(
                template,
                $"""
                <node name="{view}" id="{view.Replace("part_", "")}_part">
                  <KQ_MaterialCtrl><m_vPresets>
                    <entry m_vMaterials="materials/{(Role == Role.Hero ? "hurt" : "hit")}"
                        m_strTimeProperty="_StartTime" />
                    <entry m_vMaterials="materials/die" m_strTimeProperty="_StartTime" />
                  </m_vPresets></KQ_MaterialCtrl>
                </node>
                """
            );
        }

        foreach (var edge in Edges)
        {
            Add(
                template,
                Invariant(
                    $"""
                    <node name="{edge.Bone}">
                      <trail id="{edge.Bone}_trail" from="0 0 {edge.From}" to="0 0 {edge.To}"
                          colour="{edge.TrailColour}"
                          emitting="false" />
                    </node>
                    """
                )
            );
        }

        if (Edges.Count > 0)
            Add(template, $"""<ClipTrails Trails="{Ids(Edges.Select(edge => $"{edge.Bone}_trail"))}" />""");
        if (Grabs)
        {
            Set(unit, """m_vGrabs="#dock_grab" """);
            Add(template, """<node name="dock_grab" id="dock_grab"><KQ_GrabCtrl m_vHost="#unit" /></node>""");
        }

        if (!IsHeavy)
            Set(unit, """m_vGrabHit="1" """);
        template.Add(Arsenal.Weapons);

        // Heroes also stand in menus and towns, where nothing is struck.
        var shown = Arsenal.Effects.Keys.Concat(Arsenal.Missiles).Select(effect => $"Prefabs/FX/{effect}");
        if (Role == Role.Monster)
            Add(template, $"""<SpawnPool Templates="{string.Join(' ', shown)}" />""");
        if (Tint != null)
            Set(unit, $"""m_vElementColours="{Tint.Light} {Tint.Deep}" """);
        if (Portrait != null)
            template.Add(Portrait.ToXml());
    }

    private void MakeHero(XElement template, XElement unit)
    {
        Set(
            unit,
            $"""
            m_eNetHostTYPE="Char" m_vRootBone="#root" m_vCharCapsuleCollider="#hull"
            m_vMeshParts="{Ids(Parts.Keys.Select(part => $"{part}_part"))}"
            m_vDamageCtrl="Prefabs/UI/InGame/in_game_damage_hero"
            m_vDynamicGaugeObject="Prefabs/UI/InGame/in_game_dynamic_gauge_hero"
            m_vLevelUpFX="Prefabs/FX/fx_level_up" m_vPotionFX="Prefabs/FX/fx_potion" m_vEnterFX="Prefabs/FX/fx_cast"
            m_vImmotalFX="#shield"
            m_vOverforceFX="Prefabs/FX/fx_overforce"
            m_vFixLocation="Prefabs/FX/fx_post" m_vGradeFXs="{Graded("sparks", 4)}" m_vChemiGradeFXs="{Graded(
                "sheen",
                3
            )}"
            m_MeleeBuffFXs="Prefabs/FX/fx_melee_card Prefabs/FX/fx_melee_special Prefabs/FX/fx_melee_king"
            m_vCompleteChemiFXs="{Ids(Elements.Select(element => $"whole_{element}"))}"
            m_vInCompleteChemiFXs="{Ids(Elements.Select(element => $"half_{element}"))}"
            """
        );

        // Each of his skills has colours of its own.
        foreach (var effect in Arsenal.Effects.Values)
            effect.Element("ElementColours")?.Remove();

        // Only his own player sees it, and only where nobody else goes on fighting meanwhile.
        Add(template, """<KQ_CutsceneCtrl m_bUseOnNetwork="false" />""");
        Add(
            template,
            """<node name="root" id="root" /><use id="shield" template="Prefabs/FX/fx_shield" active="false" />"""
        );
        foreach (var (element, tint) in Elements.Zip([Tint.Fire, Tint.Ice, Tint.Thunder, Tint.Poison, Tint.Dark]))
        {
            Add(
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

    private static void Add(XElement parent, string elements) =>
        parent.Add(XElement.Parse($"<all>{elements}</all>").Elements());

    private static void Set(XElement element, string attributes) =>
        element.Add(XElement.Parse($"<all {attributes} />").Attributes());
}
