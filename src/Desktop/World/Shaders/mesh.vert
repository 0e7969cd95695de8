layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 surface;
layout(location = 4) in vec4 boneIds;
layout(location = 5) in vec4 weights;
layout(location = 6) in vec2 uv;

// The matrices of the bones, which convert positions of the mesh into those of the world. Each has three columns. A rigid mesh has one
// bone.
layout(std140) uniform Bones {
#ifdef SKINNED
    vec4 bones[192];
#else
    vec4 bones[3];
#endif
};

void main() {
#ifdef SKINNED
    ivec4 b = ivec4(boneIds) * 3;
    vec4 x = bones[b.x] * weights.x + bones[b.y] * weights.y;
    vec4 y = bones[b.x + 1] * weights.x + bones[b.y + 1] * weights.y;
    vec4 z = bones[b.x + 2] * weights.x + bones[b.y + 2] * weights.y;
#ifdef FOUR_BONES
    x += bones[b.z] * weights.z + bones[b.w] * weights.w;
    y += bones[b.z + 1] * weights.z + bones[b.w + 1] * weights.w;
    z += bones[b.z + 2] * weights.z + bones[b.w + 2] * weights.w;
#endif
#else
    vec4 x = bones[0], y = bones[1], z = bones[2];
#endif
    vec4 local = vec4(position, 1.0);
    vec3 world = vec3(dot(x, local), dot(y, local), dot(z, local));
#ifndef SKINNED
    float gust = TIME + dot(world.xz, vec2(0.35, 0.23));
    world.xz += WIND * surface.w * (sin(gust * 1.3) + 0.5 * sin(gust * 2.9 + world.x));
#endif

#ifdef DEPTH
    gl_Position = vec4(world, 1.0) * shadowMatrix;
#else
    gl_Position = vec4(world, 1.0) * viewProjection;
    vec3 n = normalize(vec3(dot(x.xyz, normal.xyz), dot(y.xyz, normal.xyz), dot(z.xyz, normal.xyz)) + 1e-9);
#ifdef GREY
    vec3 paint = mix(0.5, dot(color.rgb, vec3(0.3, 0.59, 0.11)), 0.6) * TINT.rgb;
    float glow = 0.0;
#else
    vec3 paint = color.rgb * TINT.rgb;
#ifdef SKINNED
    // Figures don't move in the wind. For them, surface.w says which parts have the player's colours: cloth, armour or none. Folds and
    // edges stay darker or brighter.
    vec3 dye = surface.w > 0.75 ? CLOTH_DYE : PLATE_DYE;
    float fold = dot(color.rgb, vec3(0.35, 0.45, 0.2)) * (surface.w > 0.75 ? 2.8 : 2.2);
    paint = mix(paint, dye * min(fold, 1.7), DYED * step(0.25, surface.w));
#endif
    float glow = max(surface.z, GLOW);
#endif
    vec4 fog = fogAt(world);

#if defined(UNLIT)
    float edge = 1.0 - abs(dot(n, normalize(EYE - world)));
    vColor = vec4(paint, color.a * TINT.a * (1.0 - fog.a) * mix(1.0, edge * edge, saturate(RIM_STRENGTH)));
#elif defined(PIXEL_LIGHT)
    vColor = vec4(paint * paint, color.a);
    vWorld = vec4(world, surface.x);
    vNormal = vec4(n, surface.y);
    vLamps = vec4(lamps(world, n), glow);
    vFog = fog;
#else
    vec3 fromSun;
    vec3 light = shade(paint * paint, n, world, vec3(surface.xy, glow), color.a, lamps(world, n), fromSun);
    vColor = vec4(mix(develop(light + fromSun), fog.rgb, fog.a), 1.0 - fog.a);
#if SHADOW_TAPS > 0
    // Both colours, in the sun and in shadow, are calculated here. A pixel only chooses between them.
    vShaded = vec4(mix(develop(light), fog.rgb, fog.a), max(glow, FLASH.a * 0.35));
    vInShadowMap = inShadowMap(world, n);
#endif
#endif

#if defined(TEXTURED)
    vUv = uv + SCROLL * TIME;
#elif defined(GRAINY)
    // The noise is projected from the direction that the triangle faces most. Things that move in the wind, glow or are far away have
    // none.
    vGrain = vec4(world * 0.21, surface.w + glow > 0.0 ? 0.0 : GRAIN * saturate(1.3 - distance(world, EYE) / 40.0));
    vSide = abs(n.y) > 0.55 ? vec2(0.0, 1.0) : vec2(step(abs(n.z), abs(n.x)), 0.0);
#endif
#ifdef DISSOLVE
    vLocal = position;
#endif
#endif
}
