using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>
/// The closed gate, a unit that a script removes, and the open one, which brings the ground of the gap.
/// </summary>
internal static class Gates
{
    public static void Write(ArtOutput output, string place, Country country)
    {
        var bars = new Shape();
        foreach (float x in Steps(-2, 2, 9))
        {
            float height = 2.1f - MathF.Abs(x) * 0.2f;
            bars.With(place == "fields" ? Palette.Wood : Palette.Iron).Rod(new(x, -0.1f, 0), new(x, height, 0), 0.1f);
            bars.With(country.Palette.Accent).Rod(new(x, height, 0), new(x, height + 0.4f, 0), 0.14f, 0.01f, sides: 4);
        }

        foreach (float height in (float[])[0.5f, 1.35f])
            bars.With(place == "fields" ? Palette.Timber : Palette.Iron).Box(Up(height), new(4.5f, 0.16f, 0.28f));
        var file = new GlbFile();
        file.AddNode("bars").Mesh = file.AddMesh("bars", bars);
        output.Write($"models/ways/gate_{place}.glb", file.ToBytes());

        output.Write(
            $"templates/Prefabs/Ways/gate_{place}.xml",
            $"""
            <model name="gate" src="models/ways/gate_{place}">
              <KQ_SimpleUnit m_vDynamicGaugeObject="Prefabs/Ways/no_plate" />
            </model>

            """
        );
        var (x1, z1) = (Leg.HalfWidth, (Leg.GapTo - Leg.GapFrom) / 2);
        output.Write(
            $"templates/Prefabs/Ways/gate_{place}_open.xml",
            FormattableString.Invariant(
                $"""
                <object name="open_gate">
                  <NavSurface Polygons="{-x1} 0 {-z1}, {-x1} 0 {z1}, {x1} 0 {z1}, {x1} 0 {-z1}" />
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
}
