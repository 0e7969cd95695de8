namespace Orvane.Content;

/// <summary>
/// Calculates the average distance (root mean square) between a point and any number of planes, without storing the
/// planes.
/// </summary>
internal struct PlaneSum
{
    // Each field is a sum over all planes. For example, xd is the sum of weight * x * d. The normal of a plane is
    // (x, y, z), and d is the number for which Dot(normal, point) + d is 0 at every point of the plane.
    private double xx,
        xy,
        xz,
        xd,
        yy,
        yz,
        yd,
        zz,
        zd,
        dd;

    private double totalWeight;

    /// <param name="normal">Normal of the plane, with a length of 1.</param>
    /// <param name="point">Any point of the plane.</param>
    public void Add(Vector3 normal, Vector3 point, double weight)
    {
        double x = normal.X;
        double y = normal.Y;
        double z = normal.Z;
        double d = -(x * point.X + y * point.Y + z * point.Z);
        xx += weight * x * x;
        xy += weight * x * y;
        xz += weight * x * z;
        xd += weight * x * d;
        yy += weight * y * y;
        yz += weight * y * z;
        yd += weight * y * d;
        zz += weight * z * z;
        zd += weight * z * d;
        dd += weight * d * d;
        totalWeight += weight;
    }

    public void Add(in PlaneSum other)
    {
        xx += other.xx;
        xy += other.xy;
        xz += other.xz;
        xd += other.xd;
        yy += other.yy;
        yz += other.yz;
        yd += other.yd;
        zz += other.zz;
        zd += other.zd;
        dd += other.dd;
        totalWeight += other.totalWeight;
    }

    public readonly float DistanceTo(Vector3 point)
    {
        if (totalWeight <= 0)
            return 0f;
        double x = point.X;
        double y = point.Y;
        double z = point.Z;
        double squares =
            xx * x * x
            + yy * y * y
            + zz * z * z
            + dd
            + 2 * (xy * x * y + xz * x * z + yz * y * z + xd * x + yd * y + zd * z);
        return (float)Math.Sqrt(Math.Max(squares, 0) / totalWeight);
    }
}
