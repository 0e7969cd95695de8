/*
 * Lists one maker per figure, then creates and writes the figures in parallel to one shared
 * output, in no fixed order.
 */
namespace Orvane.Art.People;

internal sealed class PeopleGroup : ArtGroup
{
    public override string Name => "People";

    public override void Generate(ArtOutput output)
    {
        Func<Figure>[] makers =
        [
            new Burster().CreateFigure,
            new Saber().CreateFigure,
            new Blade().CreateFigure,
            .. Townspeople.All,
        ];
        Parallel.ForEach(makers, make => make().Write(output));
    }
}
