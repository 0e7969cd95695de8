using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>
/// Writes the templates of a closed gate and an open gate. When players may pass, the game replaces the closed gate
/// with the open one.
/// </summary>
internal static class Gates
{
    public static void Write(ArtOutput output, string place, RouteStyle style)
    {
        output.Write($"models/ways/gate_{place}.glb", CreateModel(place, style));
        output.Write(
            $"templates/Prefabs/Ways/gate_{place}.xml",
            $"""
            <model name="gate" src="models/ways/gate_{place}">
              <KQ_SimpleUnit m_vDynamicGaugeObject="Prefabs/Ways/no_plate" />
            </model>

            """
        );

        // Players cannot walk through a closed gate, because there is a gap in the walkable ground. The template of the
        // open gate fills this gap.
        float x = Passage.HalfWidth;
        float z = (Passage.GapEnd - Passage.GapStart) / 2;
        output.Write(
            $"templates/Prefabs/Ways/gate_{place}_open.xml",
            FormattableString.Invariant(
                $"""
                <object name="open_gate">
                  <NavSurface Polygons="{-x} 0 {-z}, {-x} 0 {z}, {x} 0 {z}, {x} 0 {-z}" />
                  <SoundSource clip="skill_slam" />
                  <model name="bars" src="models/ways/gate_{place}">
                    <MoveTween from="0 0 0" to="0 -2.5 0" duration="0.7" ease="sineInOut" />
                  </model>
                  <particles look="puff" shape="box" boxSize="4 0.2 0.5" direction="0 1 0" spread="60" burst="14"
                      speed="0.6 1.6" size="0.7 1.2"
                             growth="1.8" lifetime="0.9" colour="#C8BCA880" cover="1" />
                </object>

                """
            )
        );
    }

    private static byte[] CreateModel(string place, RouteStyle style)
    {
        bool isWooden = place == "fields";
        var barPaint = isWooden ? Palette.Wood : Palette.Iron;
        var crossbarPaint = isWooden ? Palette.Timber : Palette.Iron;
        var gate = new Shape();
        foreach (float x in EvenlySpaced(first: -2, last: 2, count: 9))
        {
            float height = 2.1f - MathF.Abs(x) * 0.2f;
            var top = new Vector3(x, height, 0);
            gate.With(barPaint).Rod(new(x, -0.1f, 0), top, radius: 0.1f);
            gate.With(style.Palette.Glow).Rod(top, new(x, height + 0.4f, 0), radius: 0.14f, endRadius: 0.01f, sides: 4);
        }

        foreach (float height in (float[])[0.5f, 1.35f])
            gate.With(crossbarPaint).Box(Up(height), new(4.5f, 0.16f, 0.28f));

        var file = new GlbFile();
        file.AddNode("bars").Mesh = file.AddMesh("bars", gate);
        return file.ToBytes();
    }
}
