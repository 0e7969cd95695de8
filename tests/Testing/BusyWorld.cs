using System.Collections;

namespace Orvane.Testing;

/// <summary>
/// The standard load for frame measurements: 2,000 objects, 300 frame hooks, 50 coroutines, 100 agents and 50
/// animators.
/// </summary>
public static class BusyWorld
{
    public const int Objects = 2000,
        Hooks = 300,
        Routines = 50,
        Agents = 100,
        Animators = 50,
        Bones = 25;

    /// <summary>Adds the load to the current client's scene.</summary>
    public static SceneObject Build()
    {
        TestModels.Open(Skeleton());
        var root = new SceneObject("busy");
        root.Add(new NavSurface { Polygons = PillarHall() });
        for (int i = 0; i < Agents; i++)
        {
            AddWalker(
                new SceneObject("walker", root) { Position = new Vector3(i % 10 * 4 + 1, 0, i / 10 * 4 + 1) },
                animated: i < Animators
            );
        }
        for (int i = Agents; i < Hooks; i++)
            new SceneObject("spinner", root).Add(new Spinner { Ticks = i < Agents + Routines });
        for (int count = 1 + Hooks + Animators * Bones; count < Objects; count++)
            _ = new SceneObject("scenery", root);
        return root;
    }

    public static Model Skeleton()
    {
        static Clip Swing(string name) =>
            new(
                name,
                length: 1,
                [
                    .. Enumerable
                        .Range(0, Bones)
                        .Select(bone => new ClipTrack(bone, [], [.. Enumerable.Range(0, 61).Select(Bent)], [])),
                ],
                [new ClipEvent(0.5f, NamedCall.Parse($"{nameof(Walker.Footfall)}(1)"))]
            );
        static Quaternion Bent(int frame) =>
            Quaternion.CreateFromAxisAngle(Vector3.UnitX, MathF.Sin(frame * MathF.Tau / 60));
        return new Model
        {
            Nodes =
            [
                .. Enumerable
                    .Range(0, Bones)
                    .Select(bone => new ModelNode(
                        $"bone{bone}",
                        (bone + 1) / 2 - 1,
                        LocalTransform.At(Vector3.UnitY * 0.2f)
                    )),
            ],
            Clips = [Swing("idle"), Swing("move")],
        };
    }

    private static NavOutlines PillarHall() =>
        NavOutlines.Parse(
            string.Join(
                ';',
                from x in Enumerable.Range(0, 20)
                from z in Enumerable.Range(0, 20)
                where x % 4 != 3 || z % 4 != 3
                select $"{x * 2} 0 {z * 2}, {x * 2 + 2} 0 {z * 2}, {x * 2 + 2} 0 {z * 2 + 2}, {x * 2} 0 {z * 2 + 2}"
            )
        );

    private static void AddWalker(SceneObject walker, bool animated)
    {
        var figure = Assets.Find<Model>("figure")!;
        walker.Add(new CapsuleCollider { Radius = 0.6f });
        if (animated)
            figure.PlaceUnder(walker);
        walker.Add(
            new Walker
            {
                Agent = walker.Add<NavAgent>(),
                Animator = animated
                    ? walker.Add(new Animator { Model = figure, Graph = Assets.Find<AnimatorGraph>("unit") })
                    : null,
            }
        );
    }

    private sealed class Walker : Component
    {
        private static readonly int MoveState = NameHash.Of("m_iMoveState");

        public NavAgent Agent = null!;
        public Animator? Animator;
        public int Footfalls;

        public void Footfall(int count) => Footfalls += count;

        protected override void OnFrame()
        {
            base.OnFrame();
            Animator?.SetInt(MoveState, Agent.HasPath ? 1 : 0);
            if (!Agent.HasPath)
                Agent.SetDestination(new Vector3(LocalRandom.Range(0f, 40f), 0, LocalRandom.Range(0f, 40f)));
        }
    }

    private sealed class Spinner : Component
    {
        public bool Ticks;

        protected override void OnCreate()
        {
            base.OnCreate();
            if (Ticks)
                Start(Tick());
        }

        protected override void OnFrame()
        {
            base.OnFrame();
            Owner.LocalPosition += Vector3.UnitY * Time.Delta;
        }

        private IEnumerator Tick()
        {
            while (true)
            {
                Owner.LocalScale = new Vector3(Time.Now);
                yield return null;
            }
        }
    }
}
